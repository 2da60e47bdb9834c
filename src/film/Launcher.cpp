/*
 * Starts the program at the set path with the set arguments and blocks until it ends. The callback
 * learns how the program ended, while the returned Error only tells whether it started: a crash or
 * a non-zero exit code still returns no error.
 */
#include "film/Launcher.h"

#include "app/Files.h"

#include <QProcess>

namespace orvitone::platform {

Error Launcher::setPath(const std::string& path) {
    if (!fileExists(path))
        return Error(ErrorCode::notFound, "file " + path + " could not be opened or found");
    m_path = path;
    return {};
}

Error Launcher::run() {
    QStringList arguments;
    for (const std::string& argument : m_arguments)
        arguments << QString::fromStdString(argument);

    QProcess program;
    program.setProcessChannelMode(QProcess::ForwardedChannels);
    program.start(QString::fromStdString(m_path), arguments);
    const bool started = program.waitForStarted(-1);
    // Has to be read while the program runs, as QProcess gives 0 afterwards.
    const int processId = started ? static_cast<int>(program.processId()) : -1;
    // The -1 lifts the default limit of 30 seconds.
    if (started)
        program.waitForFinished(-1);
    const bool ended = started && program.exitStatus() == QProcess::NormalExit;
    if (m_callback)
        m_callback(processId, ended ? program.exitCode() : -1);
    if (started)
        return {};

    const QString commandLine = (QStringList(QString::fromStdString(m_path)) + arguments).join(u"\" \"");
    return Error(ErrorCode::systemCallFailed,
                 "CreateProcess failed for \"" + commandLine.toStdString() + "\"");
}

} // namespace orvitone::platform
