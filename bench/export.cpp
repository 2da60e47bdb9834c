/*
 * Measures the speed and peak memory of batch exports. Started without arguments, the program
 * writes the source photos to a temporary folder, prints the headings and starts itself again for
 * one case after another, passing the index of the case and the folder. Such a child exports one
 * image, then many, times a plain OpenCV round trip for comparison, and prints one tab-separated
 * row.
 */
#include "Bench.h"
#include "Photo.h"
#include "app/Platform.h"
#include "states/Profiles.h"
#include "support/LogCapture.h"
#include "support/Pictures.h"
#include "support/Program.h"
#include "ui/export/BatchProcessor.h"

#include <QProcess>
#include <filesystem>

// Each row runs in a process of its own, since the peak of memory never falls.

namespace {
struct Case {
    const char* name;
    const char* source;
    bool edited;
    const char* format;
    size_t images = 20;
};
constexpr Case cases[] = {
    {"JPEG to JPEG, whole film look", "photo.jpg", true, "jpeg"},
    {"JPEG to JPEG, without edits", "photo.jpg", false, "jpeg"},
    {"JPEG to 16-bit TIFF, whole film look", "photo.jpg", true, "tiff"},
    {"DNG to JPEG, whole film look", "photo.dng", true, "jpeg"},
    {"JPEG of 101 megapixels to JPEG, whole film look", "large.jpg", true, "jpeg", 2},
};

void writePhotos(const std::string& folder) {
    const cv::Size size(6000, 4000);
    cv::Mat photo;
    rgba_float_to_bgr8(photo, makeDetailedPhoto(size));
    cv::imwrite(folder + "/photo.jpg", photo, {cv::IMWRITE_JPEG_QUALITY, 95});
    // Three copies down and two across make 12000 x 12000 pixels, from which 11648 x 8736 are cut:
    // 101,756,928 pixels, the 101 megapixels of the last case.
    cv::imwrite(folder + "/large.jpg", cv::Mat(cv::repeat(photo, 3, 2), cv::Rect(0, 0, 11648, 8736)),
                {cv::IMWRITE_JPEG_QUALITY, 95});
    writeFile(folder + "/photo.dng", dngFile(size));
}

EditSettings wholeLook() {
    EditSettings settings;
    settings.state = orvitone::makeDefaultState();
    for (bool* stage : {&settings.state.film.enabled, &settings.state.print_options.enabled,
                        &settings.state.grain_options.enabled, &settings.state.halation_options.enabled,
                        &settings.state.bloom_options.enabled, &settings.state.vignette_options.enabled})
        *stage = true;
    return settings;
}

class Export {
public:
    Export(const Case& row, const std::string& folder)
        : m_folder(folder + "/out") {
        m_job.items = {{folder + "/" + row.source, row.edited, row.edited ? wholeLook() : EditSettings()}};
        m_job.settings.exportFormat = row.format;
        m_job.settings.destDir = m_folder;
    }

    // Exports the job's one item as many times as asked and blocks until the processor has ended.
    // The folder is emptied first, so no run meets files of the one before. The job is a copy
    // because it is moved into start(), while m_job has to serve later runs.
    void run(size_t images) {
        std::filesystem::remove_all(m_folder);
        std::filesystem::create_directory(m_folder);
        BatchJob job = m_job;
        job.items.assign(images, m_job.items.front());
        BatchProcessor& processor = BatchProcessor::instance();
        processor.start(std::move(job));
        processor.waitUntilEnded();
        if (!processor.failures().empty())
            std::puts("The export failed; see the log.");
    }

    /// What the log tells of one image.
    std::string steps() {
        const LogCapture log;
        Logger::instance().debugEnabled = true;
        run(1);
        // The last marker counts. It is 7 characters long, so with the marker at 40 and the line's
        // end at 60 the result is the 13 characters from 47. Without a line end the length exceeds
        // the text and substr stops at its end.
        const std::string text = log.text(), start = "in ms: ";
        const size_t at = text.rfind(start);
        return at == std::string::npos
                   ? ""
                   : text.substr(at + start.size(), text.find('\n', at) - at - start.size());
    }

private:
    std::string m_folder;
    BatchJob m_job;
};

void bench(const Case& row, const std::string& folder) {
    Export images(row, folder);
    const double first = timeMs([&] { images.run(1); }) / 1000;
    const double peakOfFirst = memoryMegabytes("VmHWM");
    const double each = timeMs([&] { images.run(row.images); }) / 1000 / static_cast<double>(row.images);
    const double peak = memoryMegabytes("VmHWM");
    // Comes after both readings of the peak, so the memory of this round trip stays out of them.
    // It reads photo.jpg whatever the case, which gives the ratios of all rows one yardstick.
    const double plain = medianMs([&] {
                             cv::imwrite(folder + "/plain.jpg", cv::imread(folder + "/photo.jpg"),
                                         {cv::IMWRITE_JPEG_QUALITY, 100});
                         }) /
                         1000;
    std::printf("%s\t%.2f\t%.1f\t%.2f\t%.0f\t%.0f\t%s\n", row.name, each, each / plain, first, peakOfFirst,
                peak, images.steps().c_str());
}
} // namespace

int main(int argc, char** argv) {
    useLargePages(argv);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const TestProgram program(argc, argv);
    if (argc == 3) {
        bench(cases[std::atoi(argv[1])], argv[2]);
        return 0;
    }
    const QTemporaryDir folder;
    writePhotos(folder.path().toStdString());
    std::puts(
        "export of 24 megapixels\ts for each of many\ttimes a plain imread and imwrite\ts for the first\t"
        "peak MB after the first\tafter all\tms of the steps");
    // The children write to the same stdout; headings still in this process's buffer would come
    // out after their rows when the output goes to a file or a pipe.
    std::fflush(stdout);
    for (size_t i = 0; i < std::size(cases); ++i)
        QProcess::execute(QCoreApplication::applicationFilePath(), {QString::number(i), folder.path()});
}
