#pragma once

#include "engine/Sequencer.h"
#include "imageio/ImageKinds.h"
#include "imageio/UniLoader.h"

#include <QImage>
#include <condition_variable>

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

/// A picture of the visible part.
struct ViewportPicture {
    QImage image; ///< null until there is one
    Viewport viewport;
    /// Grows with every edit that changes such pictures: a full frame with a smaller number shows an older
    /// one.
    std::uint64_t edit = 0;
};

/// A picture of the whole image, also in smaller sizes, which are painted faster and better than large ones.
struct FullframePicture {
    std::vector<QImage> sizes; ///< each half as wide and high as the one before; empty until there is one
    std::uint64_t edit = 0;    ///< as for ViewportPicture
};

/// In the order in which they are made after a change.
enum class RenderProduct {
    CroppedSource,
    ViewportedSource,
    ViewportedRendered,
    FullframeSource,
    FullframeRendered,
    None, ///< the file can't be decoded, or its colours not be converted; earlier pictures stay
};

/// Makes the pictures that the editor shows of one image file, in the background: develops the file, crops it
/// and gives it the film look, the visible part first. A change only repeats the steps that depend on it.
///
/// The GUI thread owns it and changes it; any thread may take the pictures, which are empty until they exist.
class Renderer {
public:
    /// Told, mostly on a thread of the renderer, that the picture was made anew.
    using Report = std::function<void(RenderProduct)>;

    /// Begins to load the file.
    Renderer(std::string path, const EditSettings& settings, Report report);
    /// Waits for the steps that are running, but lets go of the pictures and the GPU before.
    ~Renderer();

    /// Repeats what the settings' change level says.
    void setEditSettings(const EditSettings& settings);

    void setViewport(const Viewport& viewport);
    /// Renders nothing now: the next change will.
    void storeViewport(const Viewport& viewport);
    /// The latest one; all zero before the first.
    Viewport viewport() const { return read(m_viewport); }
    /// Whether a picture of the visible part is being made.
    bool isViewportAwaited() const { return m_viewportSequence.isRunning(); }
    /// For another display.
    void refreshDisplay();

    bool isIdle() const;

    const std::string& path() const { return m_path; }
    ImageFileKind sourceKind() const { return m_sourceKind; }
    /// With the input profile that the file names, if none was chosen.
    EditSettings settings() const { return read(m_settings); }

    /// Tells the user why the file can't be read; empty when that isn't known.
    std::string loadFault() const { return read(m_loadFault); }
    /// As decoded.
    cv::Mat loadedSource() const { return read(m_pictures.loaded); }
    cv::Size loadedSourceSize() const { return loadedSource().size(); }
    /// In the colours in which the film works.
    cv::Mat croppedSource() const { return read(m_pictures.working); }
    cv::Size sourceSize() const { return croppedSource().size(); }
    int sourceBitDepth() const { return croppedSource().depth() == CV_16U ? 16 : 8; }
    /// The middle of the cropped source, 1000 pixels wide and high.
    cv::Mat previewSource() const { return read(m_pictures.preview); }

    /// Tells the user of a colour, film or print profile that the picture does without; mostly empty.
    std::string profileFault() const {
        const std::string fault = read(m_sourceFault);
        return fault.empty() ? read(m_profileFault) : fault;
    }

    // For painting on the main window's screen.
    ViewportPicture viewportedDisplayImage() const { return read(m_pictures.viewSourceDisplay); }
    ViewportPicture viewportedRenderedDisplayImage() const { return read(m_pictures.viewRenderedDisplay); }
    FullframePicture fullframeSourceImage() const { return read(m_pictures.fullframeSource); }
    FullframePicture fullframeRenderedImage() const { return read(m_pictures.fullframeRendered); }

private:
    /// In the order in which the work is done.
    enum Step {
        LoadSource = 1,
        PostLoad,
        ApplyCrop,
        PrepareCropped,
        MakeViewportedSource,
        ViewportSourceToDisplay,
        RenderViewported,
        ViewportRenderedToDisplay,
        MakeFullframeSource,
        MakeFullframeRendered,
        StartFullframe, ///< the last one for the viewport
        MakeFullframe,  ///< what is out of date of it
    };

    struct ViewportedMat {
        cv::Mat image;
        Viewport viewport;
        std::uint64_t edit = 0;
    };
    /// All that other sequences and threads take.
    struct Pictures {
        cv::Mat loaded;
        cv::Mat working;
        cv::Mat preview;
        ViewportedMat viewSource;
        std::unique_ptr<OrvitoneProcessor> processor; ///< of the viewport's source; away while it works
        ViewportPicture viewSourceDisplay;
        ViewportPicture viewRenderedDisplay;
        FullframePicture fullframeSource;
        FullframePicture fullframeRendered;
    };

    template <class T>
    T read(const T& member) const {
        const std::lock_guard lock(m_lock);
        return member;
    }
    /// What was there is destroyed after the lock is left. Once it ends, a renderer keeps nothing more.
    template <class T>
    void write(T& member, std::type_identity_t<T> value) {
        const std::lock_guard lock(m_lock);
        if (!m_stopped)
            std::swap(member, value);
    }

    /// Both from these steps on, the viewport first: it has the GPU to itself while the user looks at it.
    void schedulePictures(Step firstOfViewport, Step firstOfFullframe);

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
    void makeFullframe();
    void awaitRest();
    void makeFullframeSource();
    void makeFullframeRendered();

    void decode(UniLoader& loader, void (UniLoader::*work)()) const;
    void develop(UniLoader& loader, EditSettings& loaderSettings, bool fullSize);
    orvitone::State filmState() const;
    cv::Mat renderFilm(const ViewportedMat& source);
    cv::Mat renderFullframe(const cv::Mat& source);

    const std::string m_path;
    const ImageFileKind m_sourceKind;
    const Report m_report;

    // Each used by one sequence alone.
    EditSettings m_loaderSettings;
    const std::shared_ptr<UniLoader> m_loader; ///< null for a file that can't be read
    EditSettings m_fullLoaderSettings;
    cv::Mat m_cropped;
    ViewportedMat m_viewRendered;

    std::condition_variable m_changed;
    mutable std::mutex m_lock; ///< guards what follows, and is held only to copy it
    EditSettings m_settings;
    SourceSettings m_givenSource;                      ///< the latest, before the file had its say
    std::uint64_t m_rawGeneration = 0;                 ///< counts the changes of the RAW settings
    std::optional<std::uint64_t> m_fullSizeGeneration; ///< the one that `loaded` shows at full size
    std::shared_ptr<UniLoader> m_fullLoader;           ///< when the first one decodes at half size
    Viewport m_viewport;
    std::optional<Step> m_fullframeStep; ///< to begin with, once the viewport is done
    std::uint64_t m_edit = 0;            ///< the latest one that changes the rendered pictures
    std::uint64_t m_sourceEdit = 0;      ///< the same for those without the film look
    Pictures m_pictures;
    std::string m_loadFault;
    std::string m_sourceFault;
    std::string m_profileFault;
    bool m_stopped = false;

    // Each starts those above it, and must end before them.
    Sequencer m_fullframeSequence;
    Sequencer m_viewportSequence;
    Sequencer m_cropSequence;
    Sequencer m_fullLoaderSequence;
    Sequencer m_loaderSequence;
};
