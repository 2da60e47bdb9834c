/*
 * Reduces lens fringes in two phases. After begin() has created the copy, look() adds parts of the
 * picture to it, and work() then uses what they show together. Calls to margin(), memory(), look()
 * or work() before begin() would find m_copy empty.
 */
#pragma once

#include "processor/ReducedCopy.h"

#include <optional>

namespace orvitone {

/// Takes the colour out of the fringes that a lens leaves between lights and darkness.
class CAReductionKernel : public FilmKernel {
public:
    explicit CAReductionKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_reduction(queue, "kernel_ca_reduction", wait_until_completed) {}

    Sight sight() const override { return Sight::Reduced; }
    int margin() const override { return m_copy->margin(); }
    void begin(std::array<int, 2> picture) override;
    std::size_t memory(std::size_t) const override;
    void look(const cv::Rect& part) override { m_copy->add(get_source(), place(), part); }
    void work() override;

private:
    PictureBuffer find_fringes(const PictureBuffer& copy) const;

    std::optional<ReducedCopy> m_copy;
    // The kernel that work() runs in place of the one given to FilmKernel.
    WideFunction m_reduction;
};

} // namespace orvitone
