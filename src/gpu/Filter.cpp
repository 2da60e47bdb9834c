/*
 * Runs the enabled steps in the order they were added, each reading what the one before wrote.
 * Output goes to two scratch textures in turn, or to the destination for in-place runs and for a
 * last step that can write it directly. A result that isn't in the destination by then is passed
 * there at the end.
 */
#include "gpu/Filter.h"

#include <algorithm>
#include <stdexcept>
#include <typeinfo>

namespace orvitone {

Filter::Filter(CommandQueue queue, TexturePointer source, TexturePointer destination,
               bool wait_until_completed, std::string library_path)
    : m_queue(queue)
    , m_source(std::move(source))
    , m_destination(std::move(destination))
    , m_wait(wait_until_completed)
    , m_libraryPath(std::move(library_path)) {}

Filter& Filter::addStep(Step step, bool enabled, bool in_place) {
    m_items.push_back({std::move(step), enabled, in_place});
    return *this;
}
Filter& Filter::add(std::shared_ptr<Kernel> kernel, bool enabled, bool in_place) {
    return addStep(std::move(kernel), enabled, in_place);
}
Filter& Filter::add(std::shared_ptr<Filter> filter, bool enabled, bool in_place) {
    return addStep(std::move(filter), enabled, in_place);
}

bool Filter::setStepEnabled(const Step& step, bool enabled) {
    // Equal means the same object, not the same kind of step; of one that was added twice only the
    // first is found.
    const auto item = std::ranges::find(m_items, step, &Item::step);
    if (item == m_items.end())
        return false;
    item->enabled = enabled;
    return true;
}
bool Filter::set_enabled(const std::shared_ptr<Kernel>& kernel, bool enabled) {
    return setStepEnabled(kernel, enabled);
}
bool Filter::set_enabled(const std::shared_ptr<Filter>& filter, bool enabled) {
    return setStepEnabled(filter, enabled);
}

std::string Filter::get_name() const {
    return name.empty() ? typeid(Filter).name() : name;
}

void Filter::process(const TexturePointer& source, const TexturePointer& destination, bool in_place) {
    set_source(source);
    set_destination(destination);
    process(in_place);
}

void Filter::process(bool in_place) {
    if (!m_source)
        return;
    if (!m_destination)
        throw std::runtime_error("Filter " + get_name() + " has no destination");

    const TextureDesc& target = m_destination->get_desc();
    const bool endsInDestination = target == m_source->get_desc();
    TextureDesc scratch =
        m_source->get_length() < m_destination->get_length() ? m_source->get_desc() : target;
    scratch.mem_flags = DeviceOnly;

    std::array<TexturePointer, 2> pingPong;
    const auto nextOutput = [&](std::size_t ran) {
        // ran counts enabled steps but is compared with all: with one of three switched off it
        // gets to 1 + 1, not 3, so the last result goes to a scratch texture and is passed on at
        // the end.
        if (in_place || (endsInDestination && ran + 1 == m_items.size()))
            return m_destination;
        // From the second step on the input is the other texture, so a step doesn't read what it
        // writes. Each is made on first use: a single step needs no second one.
        TexturePointer& texture = pingPong[ran % 2];
        if (!texture) {
            scratch.label = "Filter[" + get_name() + "] " + (ran % 2 == 0 ? "ping" : "pong") + " texture";
            texture = TextureHolder::Make(m_queue, scratch);
        }
        return texture;
    };

    TexturePointer current = m_source;
    std::size_t ran = 0;
    for (const Item& item : m_items) {
        if (!item.enabled)
            continue;
        const TexturePointer output = nextOutput(ran++);
        if (const auto* kernel = std::get_if<std::shared_ptr<Kernel>>(&item.step))
            (*kernel)->process(current, output);
        else
            std::get<std::shared_ptr<Filter>>(item.step)->process(current, output, item.in_place);
        current = output;
    }
    // Also true when no step is enabled: then the source itself is passed on.
    if (current != m_destination)
        PassKernel(m_queue, current, m_destination, m_wait, m_libraryPath).process();
}

} // namespace orvitone
