#pragma once

#include "film/FilmProfile.h"
#include "processor/FilmKernel.h"

namespace orvitone {

/// Gives the picture the colour curve that film profiles are made for.
class FilmNormalizeKernel : public FilmKernel {
public:
    explicit FilmNormalizeKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_pass", state, wait_until_completed)
        , m_normalize(queue, "kernel_orvitone_clut_normalize", wait_until_completed) {}

    void work() override;

private:
    WideFunction m_normalize;
};

/// Gives the picture the colours of a film or print medium; copies it when there is no profile.
class FilmBaseProfileKernel : public FilmKernel {
public:
    void begin(std::array<int, 2> picture) override;
    void work() override;

protected:
    /// The record names the medium.
    using Record = states::FilmProfile (*)(const State&);
    FilmBaseProfileKernel(CommandQueue queue, const State& state, Record record, bool wait_until_completed)
        : FilmKernel(queue, "kernel_orvitone_film_profile", state, wait_until_completed)
        , m_record(record) {}

private:
    void setup(CommandEncoder& encoder) override;

    Record m_record;
    std::shared_ptr<const FilmProfile> m_profile;
};

class FilmProfileKernel : public FilmBaseProfileKernel {
public:
    explicit FilmProfileKernel(CommandQueue queue, const State& state, bool wait_until_completed = false);
};

class FilmPrintProfileKernel : public FilmBaseProfileKernel {
public:
    explicit FilmPrintProfileKernel(CommandQueue queue, const State& state,
                                    bool wait_until_completed = false);
};

} // namespace orvitone
