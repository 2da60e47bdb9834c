#pragma once

#include "gpu/Kernel.h"

#include <variant>

namespace orvitone {

/// A chain of kernels and other chains that makes a destination texture of a source texture. Its steps can be
/// switched off; what lies between them goes to two scratch textures in turn.
class Filter {
public:
    explicit Filter(CommandQueue queue, TexturePointer source = {}, TexturePointer destination = {},
                    bool wait_until_completed = false, std::string library_path = {});
    virtual ~Filter() = default;
    Filter(const Filter&) = delete;
    Filter& operator=(const Filter&) = delete;

    /// `in_place` is how a chain runs as a step of this one; it has no meaning for a kernel.
    Filter& add(std::shared_ptr<Kernel> kernel, bool enabled = true, bool in_place = false);
    Filter& add(std::shared_ptr<Filter> filter, bool enabled = true, bool in_place = false);

    /// False when it isn't a step of this chain.
    bool set_enabled(const std::shared_ptr<Kernel>& kernel, bool enabled);
    bool set_enabled(const std::shared_ptr<Filter>& filter, bool enabled);

    /// In place every step writes the destination, and all but the first one read it too.
    void process(const TexturePointer& source, const TexturePointer& destination, bool in_place = false);
    virtual void process(bool in_place = false);

    const TexturePointer& get_source() const { return m_source; }
    const TexturePointer& get_destination() const { return m_destination; }
    virtual void set_source(const TexturePointer& texture) { m_source = texture; }
    virtual void set_destination(const TexturePointer& texture) { m_destination = texture; }

    CommandQueue get_command_queue() const { return m_queue; }
    std::string get_name() const;

protected:
    /// Labels the scratch textures.
    std::string name;

private:
    using Step = std::variant<std::shared_ptr<Kernel>, std::shared_ptr<Filter>>;
    struct Item {
        Step step;
        bool enabled;
        bool in_place;
    };

    Filter& addStep(Step step, bool enabled, bool in_place);
    bool setStepEnabled(const Step& step, bool enabled);

    CommandQueue m_queue;
    TexturePointer m_source;
    TexturePointer m_destination;
    bool m_wait;
    std::string m_libraryPath;
    std::vector<Item> m_items;
};

} // namespace orvitone
