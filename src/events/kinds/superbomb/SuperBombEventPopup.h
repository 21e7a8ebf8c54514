// The popup shows how far the bomb is charged. When it has just become full, another one celebrates that first.
#pragma once
#include "events/ui/EventPopup.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::landing {
class LandingScreenManager;
}

namespace game::events {

class SuperBombEvent;

namespace superbomb {

class SuperBombEventManager;

class SuperBombEventPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void Close() override;
    void CloseImmediate() override;
    void OnInfoButtonClicked() override;

    void Play();

private:
    void ShowActivation();
    void ShowCharge(const SuperBombEvent& bomb);
    void ShowDividers(int segments);
    Task<> StartBomb();

    Ref<Entity> m_superBombPopupContent, m_activatedPopup, m_levelSplitter;
    Ref<ui::LocalizedRichText> m_descriptionText, m_playButtonText;
    Ref<Image> m_progressBar;
    Ref<ui::SkeletalGraphicAnimator> m_bombAnimator;
    ui::LocalizationKey m_textNormal, m_textOneMore, m_textFull, m_playButtonNormal, m_playButtonFull;

    bool m_isFull = false;
    Inject<SuperBombEventManager> m_manager;
    Inject<landing::LandingScreenManager> m_landingScreenManager;
};

// The full bomb flies in from the badge, and when the popup closes, on to the play button.
class SuperBombEventActivatePopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void Close() override;

protected:
    void OnAppeared() override;

private:
    void SpawnFlyer(Vec2 start, Vec2 target, Action<> onArrival);
    Task<> ShowContent();

    Ref<ui::SkeletalGraphicAnimator> m_bombAnimator;
    Ref<Entity> m_flyer, m_superBombEventActivateContent, m_tapToContinue, m_particles;
    bool m_closing = false;
};

}  // namespace superbomb
}  // namespace game::events
