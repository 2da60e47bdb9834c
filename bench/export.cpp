#include "app/Platform.h"
#include "imageio/Pictures.h"
#include "presets/CoreAssetsManager.h"
#include "program/ProgramHost.h"
#include "states/Profiles.h"
#include "support/LogCapture.h"
#include "ui/BatchProcessor.h"

#include <QApplication>
#include <QProcess>
#include <QTemporaryDir>
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <opencv2/imgcodecs.hpp>
#include <opencv2/imgproc.hpp>

// Each row runs in a process of its own, since the peak of memory never falls.

namespace {
struct Case {
    const char* name;
    const char* source;
    bool edited;
    const char* format;
};
constexpr Case cases[] = {
    {"JPEG to JPEG, whole film look", "photo.jpg", true, "jpeg"},
    {"JPEG to JPEG, without edits", "photo.jpg", false, "jpeg"},
    {"JPEG to 16-bit TIFF, whole film look", "photo.jpg", true, "tiff"},
    {"DNG to JPEG, whole film look", "photo.dng", true, "jpeg"},
};

/// Soft shapes with grain compress much as a photograph does.
void writePhotos(const std::string& folder) {
    constexpr int width = 6000, height = 4000;
    cv::Mat small(24, 36, CV_32FC3), photo, grain(height, width, CV_32FC3);
    cv::randu(small, 0.1, 0.9);
    cv::resize(small, photo, grain.size(), 0, 0, cv::INTER_CUBIC);
    cv::randn(grain, 0, 0.01);
    photo += grain;
    photo.convertTo(photo, CV_8U, 255);
    cv::imwrite(folder + "/photo.jpg", photo, {cv::IMWRITE_JPEG_QUALITY, 95});
    writeFile(folder + "/photo.dng", dngFile({width, height}));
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

template <class Work>
double seconds(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Of this process alone: what getrusage tells includes the peak of the one that started it.
long peakMegabytes() {
    std::ifstream status("/proc/self/status");
    const std::string name = "VmHWM:";
    for (std::string line; std::getline(status, line);)
        if (line.starts_with(name))
            return std::stol(line.substr(name.size())) / 1024;
    return 0;
}

class Export {
public:
    Export(const Case& row, const std::string& folder)
        : m_folder(folder + "/out") {
        m_job.items = {{folder + "/" + row.source, row.edited, row.edited ? wholeLook() : EditSettings()}};
        m_job.settings.exportFormat = row.format;
        m_job.settings.destDir = m_folder;
    }

    void run(size_t images) {
        std::filesystem::remove_all(m_folder);
        std::filesystem::create_directory(m_folder);
        BatchJob job = m_job;
        job.items.assign(images, m_job.items.front());
        BatchProcessor& processor = BatchProcessor::instance();
        processor.begin(std::move(job));
        processor.waitUntilEnded();
        if (processor.failedCount() > 0)
            std::puts("The export failed; see the log.");
    }

    /// What the log tells of one image.
    std::string steps() {
        const LogCapture log;
        Logger::instance().debugEnabled = true;
        run(1);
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
    constexpr int many = 20;
    Export images(row, folder);
    const double first = seconds([&] { images.run(1); });
    const long peakOfFirst = peakMegabytes();
    const double each = seconds([&] { images.run(many); }) / many;
    const long peak = peakMegabytes();

    std::array<double, 7> plain;
    for (double& time : plain)
        time = seconds([&] {
            cv::imwrite(folder + "/plain.jpg", cv::imread(folder + "/photo.jpg"),
                        {cv::IMWRITE_JPEG_QUALITY, 100});
        });
    std::ranges::nth_element(plain, plain.begin() + plain.size() / 2);
    std::printf("%s\t%.2f\t%.1f\t%.2f\t%ld\t%ld\t%s\n", row.name, each, each / plain[plain.size() / 2], first,
                peakOfFirst, peak, images.steps().c_str());
}
} // namespace

int main(int argc, char** argv) {
    useLargePages(argv);
    qputenv("XDG_DATA_HOME", USER_DATA);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    ProgramHost host;
    setHost(&host);
    const QApplication application(argc, argv);
    if (argc == 3) {
        CoreAssetsManager::instance().reload();
        bench(cases[std::atoi(argv[1])], argv[2]);
        return 0;
    }
    const QTemporaryDir folder;
    writePhotos(folder.path().toStdString());
    std::puts("export of 24 megapixels\ts for each of 20\ttimes a plain imread and imwrite\ts for the first\t"
              "peak MB after the first\tafter 20\tms of the steps");
    std::fflush(stdout);
    for (size_t i = 0; i < std::size(cases); ++i)
        QProcess::execute(QCoreApplication::applicationFilePath(), {QString::number(i), folder.path()});
}
