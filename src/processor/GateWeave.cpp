#include "processor/GateWeave.h"

namespace orvitone {

void GateWeaveKernel::process() {
    const TexturePointer frame = TextureHolder::Make(get_command_queue(), get_destination()->get_desc());
    PassKernel(get_command_queue(), get_source(), frame, get_wait_completed()).process();
    execute([&](CommandEncoder& encoder) {
        const states::GateWeave& weave = state().gate_weave;
        encoder.set(frame, 0);
        encoder.set(get_destination(), 1);
        encoder.set(weave.scale, 2);
        encoder.set(weave.translate_x, 3);
        encoder.set(weave.translate_y, 4);
        encoder.set(weave.angle, 5);
        return CommandEncoder::Size(frame);
    });
}

} // namespace orvitone
