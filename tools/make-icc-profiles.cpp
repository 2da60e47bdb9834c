// Writes the colour profiles that the program carries into the folder given as its argument.

#include <cstdio>
#include <lcms2.h>
#include <memory>
#include <string>
#include <vector>

namespace {
// What distinguishes one profile from another. The description is the name stored inside the
// profile; the file name is independent of it.
struct RgbSpace {
    const char* description;
    const char* file;
    cmsCIExyY white;
    cmsCIExyYTRIPLE primaries;
    std::vector<double>
        curve; ///< a power, or the parameters of the ICC's parametric curve of type 4 (as sRGB)
};

const cmsCIExyY d65 = {0.3127, 0.3290, 1};
const cmsCIExyY d50 = {0.3457, 0.3585, 1};
// In the order g, a, b, c, d: (a * x + b)^g from d upwards, c * x below. Both branches give about
// 0.00313 at d = 0.04045, so the curve has no step.
const std::vector<double> srgbCurve = {2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045};

const RgbSpace spaces[] = {
    {"sRGB IEC61966-2.1",
     "sRGB Profile.icc",
     d65,
     {{0.64, 0.33, 1}, {0.30, 0.60, 1}, {0.15, 0.06, 1}},
     srgbCurve},
    {"Adobe RGB (1998)",
     "AdobeRGB1998.icc",
     d65,
     {{0.64, 0.33, 1}, {0.21, 0.71, 1}, {0.15, 0.06, 1}},
     {563.0 / 256}},
    {"ProPhoto RGB",
     "ROMM RGB.icc",
     d50,
     {{0.7347, 0.2653, 1}, {0.1596, 0.8404, 1}, {0.0366, 0.0001, 1}},
     {1.8}},
    {"Display P3",
     "Display P3.icc",
     d65,
     {{0.680, 0.320, 1}, {0.265, 0.690, 1}, {0.150, 0.060, 1}},
     srgbCurve},
    {"Beta RGB", "BetaRGB.icc", d50, {{0.6888, 0.3112, 1}, {0.1986, 0.7551, 1}, {0.1265, 0.0352, 1}}, {2.2}},
};

// Returns false as soon as one step fails.
bool write(const RgbSpace& space, const std::string& folder) {
    // The number of parameters picks the curve type: a single one means type 1, a pure power such
    // as 1.8; the five of srgbCurve mean type 4.
    const std::unique_ptr<cmsToneCurve, decltype(&cmsFreeToneCurve)> curve(
        cmsBuildParametricToneCurve(nullptr, space.curve.size() == 1 ? 1 : 4, space.curve.data()),
        cmsFreeToneCurve);
    // Red, green and blue share one curve. These pointers only borrow it; the unique_ptr above
    // frees it.
    cmsToneCurve* const curves[] = {curve.get(), curve.get(), curve.get()};
    const std::unique_ptr<void, decltype(&cmsCloseProfile)> profile(
        cmsCreateRGBProfile(&space.white, &space.primaries, curves), cmsCloseProfile);
    const std::unique_ptr<cmsMLU, decltype(&cmsMLUfree)> description(cmsMLUalloc(nullptr, 1), cmsMLUfree);
    // The chain stops at the first failure, and the description must be in the profile before it
    // is saved.
    return cmsMLUsetASCII(description.get(), "en", "US", space.description) &&
           cmsWriteTag(profile.get(), cmsSigProfileDescriptionTag, description.get()) &&
           cmsSaveProfileToFile(profile.get(), (folder + "/" + space.file).c_str());
}
} // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::fprintf(stderr, "usage: make-icc-profiles FOLDER\n");
        return 1;
    }
    // Stops at the first failure; files written before it stay. Reaching the end of main returns
    // 0.
    for (const RgbSpace& space : spaces)
        if (!write(space, arguments[1])) {
            std::fprintf(stderr, "cannot write %s\n", space.file);
            return 1;
        }
}
