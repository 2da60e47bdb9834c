#include "processor/GateWeave.h"

namespace orvitone {

void GateWeaveKernel::process() {
    const TexturePointer frame = TextureHolder::Make(get_command_queue(), get_destination()->get_desc());
    PassKernel(get_command_queue(), get_source(), frame, get_wait_completed()).process();
    const states::GateWeave& weave = state().gate_weave;
    run(CommandEncoder::Size(frame), frame, get_destination(), weave.scale, weave.translate_x,
        weave.translate_y, weave.angle);
}

} // namespace orvitone
