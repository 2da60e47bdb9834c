/*
 * Compares weight tables, mappings of a bounded setting and rows of a table with numbers known in
 * advance. The weight test fills one vector again and again, so it also shows that old contents
 * are replaced.
 */
#include "gpu/Math.h"

using namespace orvitone;
using testing::FloatNear;
using testing::Pointwise;

using Values = std::vector<float>;

TEST(Math, MakesWeightTables) {
    Values weights;
    make_gaussian_weights(weights, 7, 1);
    EXPECT_THAT(weights, Pointwise(FloatNear(1e-4f),
                                   Values{0.0044f, 0.0540f, 0.2420f, 0.3991f, 0.2420f, 0.0540f, 0.0044f}));
    make_gaussian_weights(weights, -1, 1);
    EXPECT_TRUE(weights.empty());

    make_deresolution_weights(weights, 0);
    EXPECT_EQ(weights, Values{1});
    make_deresolution_weights(weights, 1);
    // The check has to stop the test on a wrong size, because the next one takes iterators up to
    // index 10. The weights lie around index 7, the middle of 15.
    ASSERT_EQ(weights.size(), 15u);
    EXPECT_THAT(Values(weights.begin() + 5, weights.begin() + 10),
                Pointwise(FloatNear(1e-4f), Values{0, 0.0789f, 0.8421f, 0.0789f, 0}));
}

TEST(Math, MapsSettings) {
    const struct { float value, min, max; } setting = {0.5f, 0, 1};
    EXPECT_FLOAT_EQ(mirrored_half_range(setting), 0.75f);
    EXPECT_FLOAT_EQ(normalised_plus_min(setting), 0.5f);
    EXPECT_FLOAT_EQ(grain_response(setting), 0.57f);
}

TEST(Table2D, HasTheRowsItWasGiven) {
    Table2D table(4, 256);
    EXPECT_TRUE(table.get_row(3).empty());
    table = {{1, 2, 4}, {0, 0, 0}};
    EXPECT_EQ(table.rows(), 2u);
    EXPECT_EQ(table.columns(), 3u);
    Values row = table.get_row(0);
    normalise_row(row, 1);
    EXPECT_EQ(row, (Values{0.25f, 0.5f, 1}));
    row = table.get_row(1);
    // A row of zeros has to stay zero, where dividing by its largest value would give NaN.
    normalise_row(row, 1);
    EXPECT_EQ(row, (Values{0, 0, 0}));
}
