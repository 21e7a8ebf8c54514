#include "engine/app/Links.h"

#include "engine/core/Game.h"

namespace game {
namespace {

Actions<const std::string&> s_onActivated;
std::string s_unheard;

STATIC_RESET(ForgetLinks) {
    s_onActivated.Clear();
    s_unheard.clear();
}

}  // namespace

void Links::Activate(const std::string& url) {
    if (s_onActivated.Empty()) s_unheard = url;
    Guarded("A link", [&] { s_onActivated(url); });
}

Actions<const std::string&>& Links::OnActivated() { return s_onActivated; }

std::string Links::TakeUnheard() { return std::exchange(s_unheard, {}); }

}  // namespace game
