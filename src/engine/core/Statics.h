// State that outlives a scene registers a reset here, so that a new start of the game and every test begin clean.
//   STATIC_RESET(ForgetSkins) { s_skins.clear(); }
#pragma once

namespace game {

class StaticReset {
public:
    explicit StaticReset(void (*reset)(), int order = 0);  // Lower orders run first.
    static void RunAll();                                  // Ends the game. It must not be called during a frame.
};

#define STATIC_RESET(name) STATIC_RESET_ORDERED(name, 0)
#define STATIC_RESET_ORDERED(name, order)                                          \
    static void name();                                                            \
    [[maybe_unused]] static const ::game::StaticReset s_reset##name(&name, order); \
    static void name()

}  // namespace game
