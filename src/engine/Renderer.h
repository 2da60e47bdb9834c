#pragma once

#include "engine/Sequencer.h"
#include "imageio/ImageKinds.h"
#include "imageio/UniLoader.h"

#include <QImage>

class OrvitoneProcessor;

/// The part of the cropped picture that the editor shows.
struct Viewport {
    cv::Size imageSize;        ///< of the whole cropped picture
    cv::Rect rect;             ///< the visible part in its pixels
    cv::Rect_<float> normRect; ///< the same in fractions of it
    cv::Size deviceSize;       ///< of the place on the screen, in the screen's pixels
    float scale = 0;           ///< pixels of the screen for one of the picture

    bool operator==(const Viewport&) const = default;
};

/// In the order in which they are made after a change.
enum class RenderProduct {
    CroppedSource,
    ViewportedSource,
    ViewportedRendered,
    FullframeSource,
    FullframeRendered,
};

/// Makes the pictures that the editor shows of one image file, in the background: develops the file, crops it
/// and gives it the film look, the visible part first. A change only repeats the steps that depend on it.
///
/// The GUI thread owns it and changes it; any thread may take the pictures, which are empty until they exist.
class Renderer {
public:
    /// Told on a thread of the renderer that the picture was made anew.
    using Report = std::function<void(RenderProduct)>;

    /// Begins to load the file.
    Renderer(std::string path, const EditSettings& settings, Report report);
    /// Waits for the steps that are running.
    ~Renderer();

    /// Repeats what the settings' change level says.
    void setEditSettings(const EditSettings& settings);

    void setViewport(const Viewport& viewport);
    /// Renders nothing now: the next change will.
    void storeViewport(const Viewport& viewport);
    /// Counts the viewports set.
    std::uint64_t viewportGeneration() const { return m_viewportGeneration; }
    /// For another display.
    void refreshDisplay();

    /// Ends the work after the present steps, for good, and soon gives back the GPU.
    void stop();
    bool isIdle() const;

    const std::string& path() const { return m_path; }
    ImageFileKind sourceKind() const { return m_sourceKind; }
    /// With the input profile that the file names, if none was chosen.
    EditSettings settings() const { return read(m_settings); }

    /// As decoded.
    cv::Mat loadedSource() const { return read(m_loaded); }
    cv::Size loadedSourceSize() const { return loadedSource().size(); }
    /// In the colours in which the film works.
    cv::Mat croppedSource() const { return read(m_working); }
    cv::Size sourceSize() const { return croppedSource().size(); }
    int sourceBitDepth() const { return croppedSource().depth() == CV_16U ? 16 : 8; }
    /// The middle of the cropped source, 1000 pixels wide and high.
    cv::Mat previewSource() const { return read(m_preview); }

    // For painting on the main window's screen.
    QImage viewportedDisplayImage() const { return read(m_viewSourceDisplay); }
    QImage viewportedRenderedDisplayImage() const { return read(m_viewRenderedDisplay); }
    QImage fullframeSourceImage() const { return read(m_fullframeSource); }
    QImage fullframeRenderedImage() const { return read(m_fullframeRendered); }

private:
    struct ViewportedMat {
        Viewport viewport;
        cv::Mat image;
    };

    template <class T>
    T read(const T& member) const {
        const std::lock_guard lock(m_lock);
        return member;
    }
    /// What was there is destroyed after the lock is left.
    template <class T>
    void write(T& member, std::type_identity_t<T> value) {
        const std::lock_guard lock(m_lock);
        std::swap(member, value);
    }

    /// Both from these steps on, the viewport first: it has the GPU to itself while the user looks at it.
    void schedulePictures(int firstOfViewport, int firstOfFullframe);

    // The steps.
    void loadSource();
    void postLoad();
    void loadFullSize();
    void rawProcessFull();
    void applyCrop();
    void prepareCropped();
    void makeViewportedSource();
    void viewportSourceToDisplay();
    void renderViewported();
    void viewportRenderedToDisplay();
    void startFullframe();
    void makeFullframeSource();
    void makeFullframeRendered();

    void develop(UniLoader& loader, EditSettings& loaderSettings, bool fullSize);
    orvitone::State filmState() const;
    cv::Mat renderFilm(const ViewportedMat& source);

    const std::string m_path;
    const ImageFileKind m_sourceKind;
    const Report m_report;

    // Each used by one sequence alone.
    EditSettings m_loaderSettings;
    const std::shared_ptr<UniLoader> m_loader; ///< null for a file that can't be read
    EditSettings m_fullLoaderSettings;
    cv::Mat m_cropped;
    cv::Mat m_viewRendered;

    mutable std::mutex m_lock; ///< guards what follows, and is held only to copy it
    EditSettings m_settings;
    std::uint64_t m_rawGeneration = 0;                 ///< counts the changes of the RAW settings
    std::optional<std::uint64_t> m_fullSizeGeneration; ///< the one that `loaded` shows at full size
    std::shared_ptr<UniLoader> m_fullLoader;           ///< when the first one decodes at half size
    Viewport m_viewport;
    std::optional<int> m_fullframeStep; ///< to begin with, once the viewport is done
    cv::Mat m_loaded;
    cv::Mat m_working;
    cv::Mat m_preview;
    ViewportedMat m_viewSource;
    std::unique_ptr<OrvitoneProcessor> m_processor; ///< of the viewport's source; away while it works
    bool m_stopped = false;
    QImage m_viewSourceDisplay;
    QImage m_viewRenderedDisplay;
    QImage m_fullframeSource;
    QImage m_fullframeRendered;

    std::atomic<std::uint64_t> m_viewportGeneration = 0;

    // Each starts those above it, and must end before them.
    Sequencer m_fullframeSequence;
    Sequencer m_viewportSequence;
    Sequencer m_cropSequence;
    Sequencer m_fullLoaderSequence;
    Sequencer m_loaderSequence;
};
