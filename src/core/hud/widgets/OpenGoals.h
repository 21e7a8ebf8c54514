// OpenGoals: what is still missing when the moves have run out, beside the offer of more moves.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::level {
class CoreManager;
struct SingleGoalRuntime;
}  // namespace game::level

namespace game::hud {

class OpenGoals : public runtime::SceneBehaviour {
public:
    using Goals = std::vector<Ref<level::SingleGoalRuntime>>;

    void Describe(Fields& f) override;
    void OnStart() override;

    // A few pieces are missing, and most of the goals are done.
    static bool IsCloseToWinning(const Goals& goals);

private:
    void Show(const Goals& goals);

    Ref<Entity> m_goal;                    // The template of a counter.
    Ref<ui::LocalizedRichText> m_message;  // It encourages players who are close.
    std::string m_messageWhenFar;          // The key of what the others read.
    Inject<level::CoreManager> m_coreManager;
};

}  // namespace game::hud
