#pragma once

#include <QByteArray>
#include <QList>
#include <QString>
#include <cstdint>

// What only the system can tell or do.

struct DisplayIccProfile {
    QString name; ///< as QScreen::name
    QByteArray data;
};

/// The profiles that the desktop has given to its screens, as they are stored.
QList<DisplayIccProfile> storedDisplayProfiles();

/// The usable ones among them, logging those that aren't.
QList<DisplayIccProfile>
findDisplayIccProfiles(const QList<DisplayIccProfile>& stored = storedDisplayProfiles());

/// The bytes that processes can still take before the system has to end one; the largest number when that
/// isn't known.
std::uint64_t availableMemory();

/// Lets the process have its large blocks of memory in large pages, and give each back as soon as it is free.
/// New memory is most of what a large picture costs otherwise. To be called first of all, with the arguments
/// of main.
void useLargePages(char** arguments);
