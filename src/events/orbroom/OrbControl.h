// OrbControl: one orb on its pedestal, with its date. The orb room shows several, the reveal popup one.
#pragma once
#include "engine/core/Enum.h"
#include "engine/ui/Pointer.h"
#include "foundation/records/Display.h"
#include "foundation/records/enums/ScreenEnums.h"
#include "framework/signals/Reactive.h"
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"

namespace game::orbroom {

class IOrbAssetBundleHandler;

ENUM(OrbUIState, Active, Disabled, Locked, Loading)
ENUM(OrbVipState, Vip, Default)

class OrbControlModel {
public:
    std::optional<records::OrbUIData> OrbUIData;  // A locked or loading orb has none.
    orbroom::OrbUIState OrbUIState = OrbUIState::Disabled;
    orbroom::OrbVipState OrbVipState = OrbVipState::Default;
    Action<Ref<OrbControlModel>> OnOrbClick;
    bool ShowPedestal = true;
    Action<records::HorizontalScrollDirection> OnSwiped;
    signals::ReactiveActionProperty<orbroom::OrbUIState> LaterState{OrbUIState::Disabled};  // Changes a shown orb.
};

class OrbControl : public ui::ModelControlBase<OrbControlModel>, public IDragBegin, public IDrag, public IDragEnd {
public:
    static Ref<OrbControl> Take(const Ref<OrbControl>& original);  // It comes from the pool.
    void Release();                                                // Returns it to the pool.

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDragBegin(Pointer& pointer) override;

    void OnDrag(Pointer&) override {}

    void OnDragEnd(Pointer& pointer) override;

    void UpdateUIState(OrbUIState state);
    void PrepareForReveal();
    Task<> RevealFrontImageAsync(CancelToken ct);
    void EnableOrbButton(Action<> onClicked);

protected:
    void OnModelUpdate(const Ref<OrbControlModel>& model) override;

private:
    void ShowOrb(const OrbControlModel& model);
    void OnOrbClicked();

    Ref<Entity> m_bigPedestal;
    Ref<Image> m_frontImage, m_orbImage;
    Ref<ui::LocalizedRichText> m_orbMetaDataText;
    Ref<ui::CompositeStateSwitcher> m_compositeStateSwitcher, m_orbVipStateSwitcher;
    Ref<Button> m_orbButton;
    float m_scaleFactor = 1, m_swipeMinDistance = 50;  // The distance is in screen pixels.
    Inject<IOrbAssetBundleHandler> m_bundleHandler;
    Vec2 m_dragStartPosition, m_originalScale;
};

}  // namespace game::orbroom
