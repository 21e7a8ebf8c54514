#include "engine/sound/SoundEvent.h"

namespace game {

const FieldType FieldTypeOf<SoundRange>::value = {
    [](Fields& f, const Json& j, void* p) {
        auto& range = *static_cast<SoundRange*>(p);
        if (j.GetKind() == Json::Array) return detail::ReadNumbers(f, j, &range.from, 2, 2);
        FieldTypeOf<float>::value.read(f, j, &range.from);
        range.to = range.from;
    },
    [](Fields&, Json& j, const void* p) { detail::WriteNumbers(j, &static_cast<const SoundRange*>(p)->from, 2); },
    &detail::Assign<SoundRange>};

void SoundEvent::Describe(Fields& f) {
    f("sounds", sounds)("choice", choice)("volume", volume)("pitch", pitch)("climb", climb)("climbPause", climbPause);
    f("bus", bus)("most", most)("cooldown", cooldown)("apart", apart)("loop", loop)("loopFrom", loopFrom)("fadeIn",
                                                                                                          fadeIn);
    f("fadeOut", fadeOut)("width", width)("priority", priority)("stops", stops);
}

CONFIG_ASSET(SoundEvents);

}  // namespace game
