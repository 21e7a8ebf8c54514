// EventCollectableInfoBase: a row of the tokens that a level earns, in the order of their events' priority.
// A token shows its picture and its amount. Multipliers, timers and tooltips come with the live events.
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class Sprite;
}

namespace game::contracts {
class ILevelComplete;
class ILossAversionPriority;
}  // namespace game::contracts

namespace game::parameters {
class GameParametersBase;
}

namespace game::records {
struct TokenInfo;
}

namespace game::ui {

class EventCollectableInfoBase : public runtime::SceneBehaviour {
public:
    using Tokens = std::vector<Ref<records::TokenInfo>>;

    void Describe(Fields& f) override;
    virtual void Init(Tokens collectables, bool firstTry, int levelDifficulty,
                      const Ref<contracts::ILevelComplete>& levelComplete);
    virtual bool NeedsToEnableScroll() const;

    // Each returns the object of the first such token, or null.
    Ref<Entity> FindDoubledToken() const;
    Ref<Entity> FindToken(const Ref<Sprite>& icon) const;

protected:
    virtual void CreateToken(const Ref<records::TokenInfo>& token);

    virtual std::string GetLevelTokenType(const records::TokenInfo&) const { return ""; }

private:
    struct ShownToken {
        Ref<records::TokenInfo> info;
        Ref<Entity> object;
    };

    Ref<Entity> m_container, m_firstTryContainer;
    Ref<Entity> m_token;                                // The template has the content tags "icon" and "amount".
    std::map<std::string, Ref<Entity>> m_tokensByType;  // These types have a template of their own.
    std::vector<ShownToken> m_shown;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ILossAversionPriority> m_priority;
};

}  // namespace game::ui
