/*
 * Connects four signals to handlers of its own, two of which log what they receive, and keeps a
 * temporary value from one signal to the next.
 */
#include "audio/radio/ExampleConf.h"

#include "engine/core/Game.h"

namespace game::audio {

void ExampleConf::Describe(Fields& f) { f("Foo", Foo); }

void ExampleConf::RadioInitialize() {
    Port<OnBar>(&ExampleConf::HandleBar);
    Port<OnFoo>(&ExampleConf::HandleFoo);
    Port<OnFooBar>(&ExampleConf::HandleFooBar);
    Port<OnWee>(&ExampleConf::HandleWee);
}

// The first signal after a reset logs Foo before and Bar after; later ones log Bar both times.
void ExampleConf::HandleBar(const OnBar& signal) {
    game::LogInfo("Input: " + signal.Str + ", " + ToJson(signal.Delay) + ", " + (signal.Obj ? signal.Obj->Name() : ""));
    game::LogInfo("Before: " + m_temp.cachedFoo);
    m_temp.cachedFoo = "Bar";
    game::LogInfo("After: " + m_temp.cachedFoo);
}

void ExampleConf::HandleFooBar(const OnFooBar& signal) {
    game::LogInfo("Input: " + std::to_string(signal.Val) + ", " + signal.Str);
}

CONFIG_ASSET(ExampleConf);

}  // namespace game::audio
