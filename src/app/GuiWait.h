#pragma once

#include <functional>

/// Runs work, which must not throw, that may have to wait for a disk or for other programs. On the GUI thread
/// another one does it; when it takes longer than a moment, the window is painted meanwhile, but takes no
/// input.
void keepGuiAlive(const std::function<void()>& work);

/// Runs on the GUI thread what would open windows or change things: at once, or when it no longer waits for
/// such work, in order.
void runAfterGuiWait(std::function<void()> action);
