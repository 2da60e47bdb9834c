/*
 * Applies film and print profiles, both through FilmBaseProfileKernel, which differs only in the
 * record it draws from the state. begin finds the profile for that record, and work runs the
 * kernel with its three tables or passes the picture on. Normalizing stands apart and runs a
 * function of its own.
 */
#include "processor/FilmProfile.h"

#include "processor/ProfileLookup.h"

#include <cmath>

namespace orvitone {

void FilmNormalizeKernel::work() {
    m_normalize.run(CommandEncoder::Size(get_destination()), get_source(), get_destination());
}

void FilmBaseProfileKernel::begin(std::array<int, 2> picture) {
    FilmKernel::begin(picture);
    m_profile = findProfile<FilmProfile>(get_command_queue(), m_record(state()).profile);
}

void FilmBaseProfileKernel::work() {
    // setup dereferences all three tables, so it must not be reached without a profile.
    if (m_profile && m_profile->lut(2)) // under-exposed, normal and over-exposed
        FilmKernel::work();
    else
        pass();
}

void FilmBaseProfileKernel::setup(CommandEncoder& encoder) {
    // The third ISO argument below is a bell curve: 1 at index 0, about 0.61 at 0.5 and 0.14 at 1,
    // on either side.
    const states::FilmProfile record = m_record(state());
    encoder.add(*m_profile->lut(0), *m_profile->lut(1), *m_profile->lut(2), record.opacity.mapped(),
                record.iso_index, std::exp(-2 * record.iso_index * record.iso_index),
                record.compression_enabled, record.compression_impact.mapped(), record.compensate_paper);
}

FilmProfileKernel::FilmProfileKernel(CommandQueue queue, const State& state, bool wait_until_completed)
    : FilmBaseProfileKernel(
          queue, state, [](const State& s) { return s.film; }, wait_until_completed) {}

FilmPrintProfileKernel::FilmPrintProfileKernel(CommandQueue queue, const State& state,
                                               bool wait_until_completed)
    : FilmBaseProfileKernel(
          queue, state,
          [](const State& s) {
              // A copy, so the state keeps its own setting.
              states::FilmProfile medium = s.print_options.print_media;
              medium.compression_enabled = false; // the film's own tables allow for it, a medium's don't
              return medium;
          },
          wait_until_completed) {}

} // namespace orvitone
