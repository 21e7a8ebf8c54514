// Beckoning lets a badge jump now and then while its red mark says that something waits there. All badges of the home
// screen take turns, so that never two of them jump together.
#include "engine/core/Game.h"
#include "engine/core/Statics.h"
#include "engine/scene/Entity.h"
#include "engine/tween/Tween.h"
#include "framework/data/StoredFields.h"

namespace game::shell {
namespace {

class Beckoning;
std::vector<Beckoning*> s_badges;  // In the order of their turns.
double s_nextJump = 0;

STATIC_RESET(ForgetBeckoning) {
    s_badges.clear();
    s_nextJump = 0;
}

class Beckoning : public Component {
public:
    void Describe(Fields& f) override { STORED(m_marks); }

    void OnEnabled() override {
        // A jump keeps the size at which it began, so a badge that still grows in would stay tiny meanwhile.
        constexpr double SECONDS_TO_APPEAR = 0.5;
        s_badges.push_back(this);
        s_nextJump = std::max(s_nextJump, Time::Now() + SECONDS_TO_APPEAR);
    }

    void OnDisabled() override { std::erase(s_badges, this); }

    void OnFrame() override {
        constexpr double SECONDS_BETWEEN = 3;
        if (s_badges.front() != this || Time::Now() < s_nextJump) return;
        s_nextJump = Time::Now() + SECONDS_BETWEEN;
        auto next = std::ranges::find_if(s_badges, &Beckoning::HasMark);
        if (next == s_badges.end()) return;
        (*next)->Jump();
        std::rotate(next, next + 1, s_badges.end());
    }

private:
    bool HasMark() const {
        return std::ranges::any_of(m_marks, [](auto& mark) { return mark && mark->IsActive(); });
    }

    void Jump() {
        PunchPosition(Owner(), {0, 26}, 0.7f, 3);
        PunchScale(Owner(), {0.14f, 0.14f}, 0.7f, 3);
    }

    std::vector<Ref<Entity>> m_marks;
};

COMPONENT(Beckoning);

}  // namespace
}  // namespace game::shell
