/*
 * Ends a measurement and prints the label with the elapsed time, as whole milliseconds from 1000
 * microseconds on, else as microseconds.
 */
#include "app/Stopwatch.h"

#include <iostream>

void Stopwatch::stop() {
    m_stopped = true;
    if (m_quiet)
        return;
    const std::int64_t micros = elapsed<std::chrono::microseconds>();
    std::cout << "[Stopwatch] " << m_label << ": ";
    if (micros >= 1000)
        std::cout << micros / 1000 << " millis" << std::endl;
    else
        std::cout << micros << " micros" << std::endl;
}
