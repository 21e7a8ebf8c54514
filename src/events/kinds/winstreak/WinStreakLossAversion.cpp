// The warning before a streak is given up, and the streak's token in the row of everything that is at stake.
#include "core/hud/lossaversion/LossAversionStates.h"
#include "engine/puppet/Puppet.h"
#include "engine/ui/Image.h"
#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"
#include "foundation/records/GameModes.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/skins/EventSkin.h"
#include "shared/ui/tokens/EventTokenIcon.h"

namespace game::events::winstreak {
namespace {

using records::LossAversionState;

// Decides whether the loss panel belongs in the sequence of warnings. The panel is named by its
// path, and its content is filled in by WinStreakLossAversion.
class LossAversionStateWinStreakRefreshed : public hud::LossAversionStateBase {
public:
    LossAversionStateWinStreakRefreshed()
        : LossAversionStateBase(LossAversionState::WinStreakRefreshed, "events/winstreak/LossPanel") {}

    bool CanBeShown() override {
        // Both must hold: the mode takes the streak on a failure, and there is a streak to lose.
        return m_gameModeService->Rules().WinStreakLostOnFail && m_winStreakEventManager->HasWinStreak();
    }

private:
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
};

// Fills the panel with the skin's message and with a banner made from the running event's
// template.
class WinStreakLossAversion : public Component, public contracts::ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_lossAversionMessage, m_bannerParent); }

    void Setup(const Flow&) override {
        // The factory gives null while no event with a banner template runs. The panel then keeps
        // its message and gets no banner.
        auto banner = m_winStreakBannerFactory->Create();
        if (!banner)
            return LogError("WinStreakRefreshedLossAversionInfo does not have IWinStreakBannerForCore component");
        m_lossAversionMessage->SetKey(m_winStreakEventManager->LossAversionText().Value);
        // Keep::Local preserves the banner's own offset and scale relative to the new parent,
        // instead of its place in the world.
        banner->SceneObject()->SetParent(m_bannerParent, Keep::Local);
        // For the LossAversion location the manager's NeedToShowAnimation is true whatever streak
        // was shown last, and its progression data runs from the current step down to the one
        // after a loss.
        banner->SetupCore(m_winStreakEventManager->GetParticipatingEvent(), records::EventBannerLocation::LossAversion);
    }

private:
    Ref<ui::LocalizedRichText> m_lossAversionMessage;
    Ref<Entity> m_bannerParent;
    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
    Inject<Factory<contracts::IWinStreakBannerForCore>> m_winStreakBannerFactory;
};

// Shows the picture that the running edition has under a given name.
class OutOfMovesWinstreakIcon : public Component {
public:
    void Describe(Fields& f) override { STORED(m_eventIconRef, m_eventIconName); }

    void OnAwake() override {
        auto skin = m_winStreakEventManager->Skin();
        // With no running event there is no skin, and the icon keeps the picture of its layout.
        if (!skin || !skin->LossAversionSprites()) return;
        auto& sprites = skin->LossAversionSprites()->Sprites;
        auto wanted = std::ranges::find(sprites, m_eventIconName, &skins::SpriteReplace::Name);
        // A name that is not in the list, or an entry without a sprite, also leaves the picture
        // unchanged.
        if (wanted != sprites.end() && wanted->Sprite) m_eventIconRef->SetSprite(wanted->Sprite);
    }

private:
    Ref<Image> m_eventIconRef;
    std::string m_eventIconName;
    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
};

// Shows the emblem of the step that a win would have reached.
class WinStreakRefreshedEventTokenIcon : public ui::EventTokenIcon {
public:
    void Describe(Fields& f) override {
        EventTokenIcon::Describe(f);
        STORED(m_winStreakIcon);
    }

    void OnAwake() override {
        constexpr float SCALES[] = {1, 0.8f, 0.6f};
        // The cap keeps the index within SCALES. Step 0 gives "Streak1" at full size, step 1 gives
        // "Streak2" at 0.8, and step 2 or higher gives "Streak3" at 0.6.
        int step = std::min(m_winStreakEventManager->CurrentStep(), 2);
        m_winStreakIcon->SetSkin("Streak" + std::to_string(step + 1));
        m_winStreakIcon->Owner()->SetLocalScale(SCALES[step]);
    }

private:
    Ref<Puppet> m_winStreakIcon;
    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
};

// Ties the state class to its entry in the enum, the same value that its constructor passes to the
// base class.
void InstallWinStreakLossAversion(Container& c) {
    hud::BindLossAversionState<LossAversionStateWinStreakRefreshed>(c, LossAversionState::WinStreakRefreshed);
}

INSTALLER("App", InstallWinStreakLossAversion);
COMPONENT(WinStreakLossAversion);
COMPONENT(OutOfMovesWinstreakIcon);
COMPONENT(WinStreakRefreshedEventTokenIcon);

}  // namespace
}  // namespace game::events::winstreak
