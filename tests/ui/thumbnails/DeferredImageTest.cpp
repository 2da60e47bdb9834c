/*
 * Checks the widgets that show a picture once it is there: the common base, the one that loads
 * files, the one that renders a film look, and the store of thumbnails already seen. Work is done
 * in the background, so the tests wait in the event loop until currentMat() is filled and then
 * look at a pixel or a mean. Short fixed waits serve the opposite purpose: they give something
 * unwanted the time to happen. Several tests destroy widgets while their work may still be going
 * on.
 */
#include "app/BackgroundWorkers.h"
#include "app/UIStateService.h"
#include "states/Profiles.h"
#include "support/FilmTest.h"
#include "support/Pictures.h"
#include "ui/thumbnails/DeferredImage_Loaded.h"
#include "ui/thumbnails/DeferredImage_Rendered.h"
#include "ui/thumbnails/SeenThumbnails.h"

#include <QScrollArea>
#include <QTest>

using namespace std::chrono_literals;
using testing::Pair;

namespace {
constexpr DeferredImage::Config tile{.width = 192, .height = 192, .cornerRadius = 7};

std::string onePicture(const std::string& name, const cv::Scalar& bgr) {
    // cv::Mat takes rows before columns, so this is 600 wide and 400 high. Colours are in the
    // order blue, green, red: {0, 0, 255} is red.
    return writePicture(name, cv::Mat(400, 600, CV_8UC3, bgr));
}

QColor middleOf(DeferredImage& image) {
    // The middle is read because the corners are rounded off.
    return image.grab().toImage().pixelColor(image.rect().center());
}

std::string statusOf(const DeferredImage& image) {
    return image.status().toStdString();
}

bool waitForPicture(const DeferredImage& image) {
    return QTest::qWaitFor([&] { return !image.currentMat().empty(); }, 60'000);
}

/// The pictures come from the test itself.
struct TestImage : DeferredImage {
    using DeferredImage::DeferredImage;
    using DeferredImage::setImage;
    // Claims that work has begun but does none, so a picture arrives only when the test calls
    // setImage().
    bool startWork() override { return true; }
};
} // namespace

TEST(DeferredImage, ShowsTheLatestPictureOrWhatIsTheMatter) {
    TestImage image(tile);
    int ready = 0;
    QObject::connect(&image, &DeferredImage::ready, [&] { ++ready; });
    EXPECT_EQ(statusOf(image), "Loading");
    EXPECT_EQ(image.grab().toImage().pixelColor(20, 20), QColor(45, 45, 45));
    image.setImage({}, DeferredImage::ErrorStatus::NotFound);
    EXPECT_EQ(statusOf(image), "Image not found");
    image.setImage({}, DeferredImage::ErrorStatus::LoadFailed);
    EXPECT_EQ(statusOf(image), "Error loading");
    // A failure counts as ready too, so whoever waits for the signal isn't left waiting.
    EXPECT_EQ(ready, 2);

    // The error wins over the picture that comes with it. Together with the good picture after it,
    // this adds only one signal.
    image.setImage(cv::Mat(90, 60, CV_8UC3, {255, 0, 0}), DeferredImage::ErrorStatus::LoadFailed);
    EXPECT_TRUE(image.currentMat().empty());
    image.setImage(cv::Mat(90, 60, CV_8UC3, {0, 0, 255}));
    ASSERT_TRUE(waitForPicture(image));
    EXPECT_EQ(ready, 3);
    EXPECT_EQ(statusOf(image), "");
    // 90 rows and 60 columns make a widget 60 wide and 90 high; a picture smaller than the tile
    // isn't enlarged.
    EXPECT_EQ(image.size(), QSize(60, 90));
    EXPECT_EQ(middleOf(image), Qt::red);

    UIStateService::instance().publishDisplayName("another");
    // Empty without an error means that the picture is still to come. The wait lets work on the
    // old picture end, which must not bring it back.
    image.setImage({});
    QTest::qWait(50);
    EXPECT_EQ(statusOf(image), "Loading");
    EXPECT_TRUE(image.currentMat().empty());

    // The full 16-bit value of 65535 has to come out as the full 8-bit green of 255.
    image.setImage(cv::Mat(90, 60, CV_16UC3, cv::Scalar(0, 65535, 0)));
    ASSERT_TRUE(waitForPicture(image));
    EXPECT_EQ(middleOf(image), Qt::green);
}

TEST(DeferredImage, MayGoWhileItsPictureIsPrepared) {
    for (int i = 0; i < 20; ++i)
        TestImage(tile).setImage(cv::Mat(900, 900, CV_8UC3, {1, 2, 3}));
    QTest::qWait(20);
}

TEST(DeferredImage_Loaded, LoadsWhatComesIntoView) {
    QScrollArea list;
    auto* const content = new QWidget;
    content->resize(192, 4000);
    list.setWidget(content);
    list.resize(220, 300);
    // Declared after the scroll area and so destroyed before it. The other way round, the parent
    // would delete objects that live on the stack.
    DeferredImage_Loaded seen({onePicture("seen.png", {0, 0, 255})}, tile);
    DeferredImage_Loaded below({onePicture("below.png", {255, 0, 0})}, tile);
    seen.setParent(content);
    below.setParent(content);
    below.move(0, 3000);
    list.show();
    ASSERT_TRUE(waitForPicture(seen));
    // 600 by 400 fitted into 192 by 192 gives 192 by 128, while fullSize() keeps the measures of
    // the file.
    EXPECT_EQ(seen.size(), QSize(192, 128));
    EXPECT_THAT(seen.fullSize(), Pair(600, 400));
    EXPECT_EQ(middleOf(seen), Qt::red);
    QTest::qWait(100);
    EXPECT_TRUE(below.currentMat().empty());
    list.ensureWidgetVisible(&below);
    ASSERT_TRUE(waitForPicture(below));
    EXPECT_EQ(middleOf(below), Qt::blue);
}

TEST(DeferredImage_Loaded, FollowsItsFile) {
    const std::string red = onePicture("red.png", {0, 0, 255});
    DeferredImage_Loaded image({red}, tile);
    image.show();
    ASSERT_TRUE(waitForPicture(image));

    onePicture("red.png", {0, 255, 0});
    image.reload();
    // A reload leaves the old picture in place until the new one is ready; setFile() below clears
    // it at once.
    EXPECT_EQ(middleOf(image), Qt::red);
    EXPECT_TRUE(QTest::qWaitFor([&] { return middleOf(image) == Qt::green; }));

    image.setFile({testDataDir() / "gone.png"});
    EXPECT_EQ(statusOf(image), "Loading");
    EXPECT_TRUE(QTest::qWaitFor([&] { return image.loadFailed(); }));
    EXPECT_EQ(statusOf(image), "Image not found");

    // What was seen needs no view to be shown again.
    image.hide();
    image.setFile({red});
    ASSERT_TRUE(waitForPicture(image));
    EXPECT_EQ(middleOf(image), Qt::green);
    EXPECT_FALSE(image.loadFailed());

    DeferredImage::Config square = tile;
    square.cropToFill = true;
    DeferredImage_Loaded filled({red}, square);
    filled.show();
    ASSERT_TRUE(waitForPicture(filled));
    // Without cropToFill the same file would give 192 by 128.
    EXPECT_EQ(filled.currentMat().size(), cv::Size(192, 192));
}

TEST(DeferredImage_Loaded, ManyThatComeAndGoAllEnd) {
    std::vector<std::unique_ptr<DeferredImage_Loaded>> images;
    const std::string path = onePicture("many.png", {0, 0, 255});
    for (int round = 0; round < 3; ++round) {
        // Drops thirty widgets after 40 ms, when some of their loads may be waiting or running.
        // Those of the last round must still be served, and the workers must come to rest.
        images.clear();
        for (int i = 0; i < 30; ++i) {
            images.push_back(std::make_unique<DeferredImage_Loaded>(DeferredImage_Loaded::File{path}, tile));
            images.back()->show();
        }
        QTest::qWait(40);
    }
    for (const auto& image : images)
        EXPECT_TRUE(waitForPicture(*image));
    EXPECT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s));
}

TEST(SeenThumbnails, KeepsTheLatestThatFitIn) {
    // The limit is in bytes. A thumbnail here has 10 * 100 pixels of one byte, so exactly three of
    // 1000 fit.
    SeenThumbnails seen(3'000);
    const auto thumbnail = [](uchar grey) {
        Thumbnail made;
        made.image = cv::Mat(10, 100, CV_8UC1, cv::Scalar(grey));
        return made;
    };
    const auto key = [](const char* name) { return SeenThumbnails::keyOf({.path = name}); };
    for (const char* name : {"a", "b", "c"})
        seen.keep(key(name), thumbnail(1));
    // Finding "a" also makes it the latest used, so "b" is the oldest when "d" needs room.
    EXPECT_TRUE(seen.find(key("a")));
    seen.keep(key("d"), thumbnail(2));
    EXPECT_FALSE(seen.find(key("b")));

    // The film look counts as another 1000 bytes: "a" now takes 2000 and "d" 1000, and "c" has to
    // go.
    seen.keepFilmLook(key("a"), thumbnail(3).image);
    EXPECT_FALSE(seen.find(key("c")));
    ASSERT_TRUE(seen.find(key("a")));
    EXPECT_FALSE(seen.find(key("a"))->filmLook.empty());
    seen.forgetFilmLooks();
    EXPECT_TRUE(seen.find(key("a"))->filmLook.empty());
    // Forgetting the look freed 1000 bytes, so "c" fits in again without pushing out another.
    seen.keep(key("c"), thumbnail(1));
    EXPECT_TRUE(seen.find(key("a")) && seen.find(key("d"))) << "there is room again";
    seen.forgetFile("a");
    EXPECT_FALSE(seen.find(key("a")));
    EXPECT_TRUE(seen.find(key("d")));
}

// Offers a shown parent, a small plain source and film states that differ only in exposure. The
// parent belongs to the fixture and so outlives the images a test puts into it.
class DeferredImage_RenderedTest : public FilmTest {
protected:
    static orvitone::State filmState(float exposure) {
        orvitone::State state = orvitone::makeDefaultState();
        state.film.enabled = state.print_options.enabled = state.input.enabled = true;
        state.input.camera.exposure.compensation = exposure;
        return state;
    }

    DeferredImage_RenderedTest() { place.show(); }
    /// Hidden until it has something to show.
    template <class Image>
    void put(Image& image) {
        image.setParent(&place);
        image.hide();
    }

    QWidget place;
    const cv::Mat source{128, 192, CV_8UC3, cv::Scalar(60, 120, 180)};
};

TEST_F(DeferredImage_RenderedTest, ShowsTheLatestStateAlone) {
    DeferredImage_Rendered image(tile);
    put(image);
    image.setFixedSize(96, 64);
    image.setState(filmState(0));
    image.scheduleRender();
    // There is a state but no source yet, so the request has to pass without a picture.
    QTest::qWait(250);
    EXPECT_TRUE(image.currentMat().empty());

    image.setSource(source);
    image.scheduleRender();
    ASSERT_TRUE(waitForPicture(image));
    EXPECT_EQ(image.currentMat().size(), cv::Size(96, 64));
    const double film = cv::mean(image.currentMat())[1];
    // The source has 120 in green; a mean further off than 4 shows that the film was applied and
    // the source not just scaled.
    EXPECT_GT(std::abs(film - 120), 4);

    image.setState(filmState(-3));
    image.scheduleRender();
    // Long enough for the dark state to be in work when the bright one replaces it.
    QTest::qWait(210); // it has begun
    image.setState(filmState(3));
    image.scheduleRender();
    double least = film;
    EXPECT_TRUE(QTest::qWaitFor(
        [&] {
            // Keeps the darkest mean seen at any check. If the overtaken state were shown in
            // between, it would fall below the first picture's mean and fail the comparison at the
            // end.
            if (!image.currentMat().empty())
                least = std::min(least, cv::mean(image.currentMat())[1]);
            return !image.currentMat().empty() && cv::mean(image.currentMat())[1] > film + 20;
        },
        60'000));
    EXPECT_EQ(least, film);

    image.reset();
    EXPECT_EQ(statusOf(image), "Loading");
}

TEST_F(DeferredImage_RenderedTest, ManyTakeTurns) {
    std::vector<std::unique_ptr<DeferredImage_Rendered>> images;
    for (int i = 0; i < 5; ++i) {
        images.push_back(std::make_unique<DeferredImage_Rendered>(tile));
        put(*images.back());
        images.back()->setSource(source);
        images.back()->setState(filmState(0));
        images.back()->scheduleRender();
    }
    // The first one goes while it may hold or await its turn; the other four must still get
    // theirs.
    images.erase(images.begin());
    for (const auto& image : images)
        EXPECT_TRUE(waitForPicture(*image));
}
