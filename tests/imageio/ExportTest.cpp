/*
 * Takes a JPEG, a TIFF and a DNG through a whole export: load and develop, convert to the default
 * profile, apply the crop settings, change to RGBA floats, then save as JPEG and TIFF with
 * metadata. Each written file is read back, and its tags and mean colour are compared with what
 * was handed to save_image.
 */
#include "imageio/IccProfiles.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageFile.h"
#include "imageio/ImageMetadata.h"
#include "imageio/ImageTransforms.h"
#include "imageio/PixelConversions.h"
#include "imageio/UniLoader.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <gtest/gtest.h>

TEST(Export, PicturesKeepTheirColoursAndMetadata) {
    const std::string sources[] = {writePicture("from.jpg", gradient({96, 64}, CV_8UC3)),
                                   writePicture("from.tif", gradient({96, 64}, CV_16UC3)),
                                   testDataDir() / "from.dng"};
    writeFile(sources[2], dngFile({96, 64}));
    for (const std::string& source : sources) {
        SCOPED_TRACE(source);
        ImageMetadata metadata;
        ASSERT_TRUE(readImageMetadata(source, metadata));
        metadata.exif["Exif.Photo.LensModel"] = "50mm";
        metadata.exif["Exif.Image.Orientation"] = uint16_t{8};
        for (const char* key : {"Exif.Image.XResolution", "Exif.Image.YResolution"})
            metadata.exif[key] = Exiv2::Rational(300, 1);
        metadata.exif["Exif.Image.ResolutionUnit"] = uint16_t{2};

        EditSettings settings;
        settings.crop.rotation = 90;
        settings.crop.crop = {0, 0.5, 1, 0.5};
        const auto loader = makeUniLoader(source, &settings, false, true, 0);
        loader->load();
        loader->process();
        auto& profiles = IccProfileManager::instance();
        // RAW files are developed to the default profile and name none.
        const IccProfile own = profiles.findProfile(settings.source.icc_profile);
        cv::Mat image;
        ASSERT_TRUE(iccTransformParallel(loader->image(), own ? own : profiles.defaultProfile(), image,
                                         profiles.defaultProfile()));
        image = applyAllTransforms(image, settings.crop, true);
        cv::Mat floats;
        mat_to_rgba_float(floats, image);

        // The turn is already in the pixels; an orientation left in the tags would make viewers
        // turn the picture once more.
        resetOrientation(metadata);
        for (const char* name : {"to.jpg", "to.tif"}) {
            const std::filesystem::path target = testDataDir() / "out" / name;
            std::filesystem::create_directory(target.parent_path());
            // save_image picks another name when the target exists, so without this the second
            // source would be checked against the file of the first.
            std::filesystem::remove(target);
            ASSERT_NO_THROW(save_image(floats, target, 100, 16, &metadata));
            ImageMetadata written;
            ASSERT_TRUE(readImageMetadata(target, written));
            EXPECT_EQ(written.exif["Exif.Photo.LensModel"].toString(), "50mm");
            EXPECT_EQ(written.exif["Exif.Image.XResolution"].toLong(), 300);
            // Carried over from the DNG source, this tag would declare the JPEG or TIFF to be a
            // DNG.
            EXPECT_EQ(written.exif.findKey(Exiv2::ExifKey("Exif.Image.DNGVersion")), written.exif.end());
            cv::Mat expected;
            rgba_float_to_bgr8(expected, floats);
            // The norm is the distance between the two mean colours in 8-bit levels. Less than one
            // level leaves room for JPEG loss, but not for a visible shift from a wrong profile.
            EXPECT_LT(cv::norm(cv::mean(imreadBgr8(target)) - cv::mean(expected)), 1) << name;
        }
    }
}
