// State that outlives a scene registers how to forget it: a new start of the game and every test begin clean.
//   STATIC_RESET(ForgetSkins) { s_skins.clear(); }
#pragma once

namespace game {

class StaticReset {
public:
    explicit StaticReset(void (*reset)());
    static void RunAll();
};

#define STATIC_RESET(name)                                                  \
    static void name();                                                     \
    [[maybe_unused]] static const ::game::StaticReset s_reset##name(&name); \
    static void name()

}  // namespace game
