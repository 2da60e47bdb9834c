/*
 * Starts the app, readies the GPU and guards processing with atomic flags in one shared
 * AppRuntime. initialize() loads settings and profiles; probeGpu() sets the device from those
 * settings, so it has to run afterwards. The first processing error sets a latch that holds back
 * canProcess() and further error reports until clearHoldFlag() lifts it.
 */
#include "app/AppRuntime.h"

#include "app/CommandKeys.h"
#include "app/GuiWait.h"
#include "app/Host.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/SettingsStore.h"
#include "app/Stopwatch.h"
#include "app/UIStateService.h"

#include <QCoreApplication>

namespace {
// Fixed when this file is compiled, so a build that leaves it alone logs the older time.
constexpr char buildStamp[] = __DATE__ " " __TIME__;

void logQuietly(const std::string& text) {
    Logger::log(LogLevel::Error, LogCategory::Integrity, "Processing error (quiet):", text);
}
} // namespace

AppRuntime& AppRuntime::instance() {
    static AppRuntime runtime;
    return runtime;
}

void AppRuntime::initialize() {
    Logger::logRaw("*  *  *  *  *  *  *  *  *  *  *  *  *");
    Logger::log(LogLevel::Info, LogCategory::Integrity, "Initializing app version", appVersionString(),
                buildStamp);

    SettingsStore& store = SettingsStore::instance();
    store.lifecycle = {appVersionNumber(), appVersionSuffix()};
    store.saveLifecycle();
    m_shuttingDown = false;
    store.loadAll();
    host().reloadFilmProfiles();
}

void AppRuntime::probeGpu() {
    if (!host().hasSelectedDevice())
        host().selectAutomatically();
    host().setDevice(SettingsStore::instance().settings.system.deviceId);

    Stopwatch stopwatch("probeMaxTexSize call");
    const int size = host().probeMaxTexSize();
    const std::int64_t elapsed = stopwatch.elapsedMs();
    stopwatch.stop();
    Logger::log(LogLevel::Info, LogCategory::OrvProc, "GPU max square texture:", size, "x", size,
                "(probed in", elapsed, "ms)");

    UIStateService::instance().validatePresetSelection();
}

// Three separate reads, not one snapshot: another thread may set the latch right after.
bool AppRuntime::canProcess() const {
    return hasGpuDevice() && hasFilmProfiles() && !m_errorLatch;
}

bool AppRuntime::hasGpuDevice() const {
    return host().hasSelectedDevice();
}

bool AppRuntime::hasFilmProfiles() const {
    return host().hasFilmProfiles();
}

bool showNoGpuDeviceMessage() {
    AppRuntime& runtime = AppRuntime::instance();
    if (runtime.m_errorLatch)
        return false;
    if (!runtime.hasGpuDevice()) {
        // Nothing resets this flag, so the message comes once per run.
        if (!runtime.m_noGpuMessageShown.exchange(true))
            host().showErrorMessage("No GPU device selected.\n\nGo to Preferences and select a GPU.\n\n"
                                    "Note: Most powerful GPU should be selected.\n"
                                    "Restart of Orvitone Desktop may be required.");
        return false;
    }
    if (runtime.hasFilmProfiles())
        return true;
    // The flag is set before the question opens and stays set after a no. Even a yes returns
    // false, so the caller has to ask again later.
    if (!runtime.m_profilePromptShown.exchange(true) && host().askFilmProfilesUpdate())
        host().execute(ck::global::ShowUpdateProfiles);
    return false;
}

void logProcessingErrorQuiet(const std::string& text) {
    AppRuntime& runtime = AppRuntime::instance();
    // exchange() lets just one of several failing threads through; the texts of the others are
    // dropped, not logged.
    if (runtime.m_errorLatch.exchange(true))
        return;
    // Without an application object there is no event loop to post to.
    if (runtime.m_quietErrors || !qApp) {
        logQuietly(text);
        return;
    }
    // Whether there is a window to show it on is for the GUI thread to know.
    QMetaObject::invokeMethod(
        qApp,
        [text] {
            if (UIStateService::instance().mainWindow())
                runAfterGuiWait([text] { host().showErrorMessage(text); });
            else
                logQuietly(text);
        },
        Qt::QueuedConnection);
}
