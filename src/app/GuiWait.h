#pragma once

#include <functional>

/// Runs work, which must not throw, that may have to wait for a disk or for other programs. On the GUI thread
/// another one does it; when it takes longer than a moment, the window is painted meanwhile, but takes no
/// input.
void keepGuiAlive(const std::function<void()>& work);

/// Whether the GUI thread waits for such work.
bool isGuiWaiting();
/// For what the user began before such a wait: it follows on the GUI thread, in order.
void runAfterGuiWait(std::function<void()> action);
