// A row of the tokens that a level earns, in the order of their events' priority. The template is ui/frame/TokenRow.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::contracts {
class ILevelComplete;
class ILossAversionPriority;
}  // namespace game::contracts

namespace game::ui {

class EventTokenInteractableControl;
class TooltipControl;

class EventCollectableInfoBase : public runtime::SceneBehaviour {
public:
    using Tokens = std::vector<Ref<records::TokenInfo>>;
    using Control = Ref<EventTokenInteractableControl>;
    using LevelComplete = Ref<contracts::ILevelComplete>;

    void Describe(Fields& f) override;
    // The tokens of an earlier call are removed.
    virtual void Init(Tokens collectables, bool firstTry, int levelDifficulty, const LevelComplete& levelComplete);
    virtual bool NeedsToEnableScroll() const;

    const std::vector<Control>& EventTokenInteractableControls() const { return m_controls; }

    // Each returns the object of the first such token, or null.
    Ref<Entity> FindDoubledToken() const;
    Ref<Entity> FindToken(const Ref<Sprite>& icon) const;

protected:
    virtual void CreateTokens(const Tokens& collectables, int levelDifficulty, const LevelComplete& levelComplete);
    virtual Control CreateToken(const records::TokenInfo& token, int levelDifficulty, const LevelComplete&);
    Control AddControl(const records::TokenInfo& token);  // Adds one to the row. The caller sets it up.

    virtual std::string GetLevelTokenType(const records::TokenInfo&) const { return ""; }

private:
    Ref<Entity> m_container, m_firstTryContainer;
    ui::LocalizationKey m_firstTryToolTipLocalization;
    Ref<TooltipControl> m_firstTryTooltipControl;
    Control m_token;
    std::string m_tokenFolder;  // A type of token may have a template of its own, in events/KIND/FOLDER/TYPE.
    std::vector<Control> m_controls;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ILossAversionPriority> m_priority;
};

}  // namespace game::ui
