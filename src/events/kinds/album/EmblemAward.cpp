#include "events/kinds/album/EmblemAward.h"

#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/kinds/album/AlbumContracts.h"
#include "events/kinds/album/EmblemService.h"
#include "events/kinds/album/EmblemSprites.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "foundation/records/Display.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/shell/bars/ProfileBar.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/sound/NimbraAlbumAudioHandler.h"

namespace game::events::album {

using progression::NimbraAlbumTierRules;

// --- the popup

void NimbraAlbumEmblemPopup::Describe(Fields& f) {
    PopupControlBase::Describe(f);
    STORED(m_emblemImage, m_tapAnywhereButton);
}

void NimbraAlbumEmblemPopup::Setup(const Ref<Sprite>& emblem) {
    m_emblemImage->SetSprite(emblem);
    m_emblemImage->SetEnabled(bool(emblem));
    m_tapAnywhereButton->OnClick().Add(this, &NimbraAlbumEmblemPopup::OnTapped);
}

void NimbraAlbumEmblemPopup::OnTapped() {
    m_audio->OnBadgeClicked();
    Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Selection});
    m_tapped.TrySetResult();
}

Task<> NimbraAlbumEmblemPopup::FlyToAvatarAndCloseAsync() {
    constexpr float POP_SECONDS = 0.35f, POP_SIZE = 0.2f, FLIGHT_SECONDS = 0.5f, SIZE_AT_AVATAR = 0.25f;
    auto emblem = m_emblemImage->Owner();
    co_await PunchScale(emblem, {POP_SIZE, POP_SIZE}, POP_SECONDS, /*swings=*/4, /*elasticity=*/0.5f)->Done();
    auto bar = Scenes::Find<shell::ProfileBar>();
    auto target = bar ? bar->EmblemFlyTarget() : nullptr;
    if (target && emblem) emblem->SetParent(ui::PopupHost::Instance()->RewardContainer());  // It outlives the popup.
    CloseImmediate();
    if (!target || !emblem) co_return;
    ScaleTo(emblem, emblem->LocalScale() * SIZE_AT_AVATAR, FLIGHT_SECONDS)->SetEase(Ease::InCubic);
    auto flight = MoveTo(emblem, target->Position(), FLIGHT_SECONDS);
    flight->SetEase(Ease::InCubic);
    co_await flight->Done();
    if (emblem) Destroy(emblem);
}

// --- the steps of the album's flow

namespace {

using FlowOrder = NimbraAlbumFlowOrder;
using Album = const Ref<NimbraAlbumEvent>&;

constexpr int LAST_TIER_WITH_EMBLEM = 1;

// Another device may have won an emblem, or the popup of a later one was shown instead.
class EmblemRestoreStep : public Object, public INimbraAlbumFlowStep {
public:
    FlowOrder Order() const override { return FlowOrder::EmblemRestore; }

    bool HasPendingWork(Album) override { return !MissingEmblems().empty(); }

    Task<int> RunAsync(CancelToken) override {
        auto missing = MissingEmblems();
        for (auto& id : missing) m_emblems->Grant(id);
        if (m_emblems->GetEquippedBadgeId().empty()) m_emblems->Equip(missing.back());
        return FromResult(0);
    }

private:
    std::vector<std::string> MissingEmblems() {  // Those whose popup was shown, the oldest album first.
        std::vector<std::string> missing;
        for (auto& evt : m_albums->Events()) {
            auto album = evt.As<NimbraAlbumEvent>();
            int last = std::min(m_albums->StateOf(*album).EmblemPopupShownTierIndex, LAST_TIER_WITH_EMBLEM);
            for (int tier = 0; tier <= last; ++tier) {
                auto id = NimbraAlbumTierRules::EmblemIdFor(album->tiers, tier);
                if (!id.empty() && !m_emblems->HasEmblem(id) && std::ranges::count(missing, id) == 0)
                    missing.push_back(id);
            }
        }
        return missing;
    }

    Inject<NimbraAlbumEventManager> m_albums;
    Inject<AlbumEmblemService> m_emblems;
};

class EmblemPopupStep : public Object, public INimbraAlbumFlowStep {
public:
    FlowOrder Order() const override { return FlowOrder::EmblemPopup; }

    bool HasPendingWork(Album evt) override {
        auto state = m_albums->StateOf(*evt);
        int finished = FinishedTier(state);
        auto id = NimbraAlbumTierRules::EmblemIdFor(evt->tiers, finished);
        return state.EmblemPopupShownTierIndex < finished && !id.empty() && !m_emblems->HasEmblem(id);
    }

    Task<int> RunAsync(CancelToken) override {
        auto album = m_dataProvider->CurrentEvent();
        int tier = FinishedTier(m_albums->StateOf(*album));
        auto id = NimbraAlbumTierRules::EmblemIdFor(album->tiers, tier);
        auto original = m_contentProvider->GetEmblemPopup();
        auto analytics = analytics::AnalyticsUtils::GeneratePopupAnalytics("", "Meta", "p3");
        auto popup = original ? m_popupService->ShowFromBundle<NimbraAlbumEmblemPopup>(original, analytics) : nullptr;
        if (!popup) throw Error("The album has no popup for a new emblem.");
        popup->Setup(m_sprites->GetEmblemSprite(id));
        co_await popup->WaitForTapAsync();
        m_playerProfile->EquipEmblemForTierAdvance(album->Id(), id);
        m_albums->MarkEmblemPopupShown(*album, tier);
        m_inventory->SendItemGainAnalytics("emblem", id, 1, {"reward_event", "NimbraAlbum", album->Id(), ""});
        co_await popup->FlyToAvatarAndCloseAsync();
        co_return 1;
    }

private:
    static int FinishedTier(const NimbraAlbumEventState& state) {  // The last one with an emblem, or -1.
        return std::min(state.AlbumTierIndex - 1, LAST_TIER_WITH_EMBLEM);
    }

    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<AlbumEmblemService> m_emblems;
    Inject<NimbraAlbumEmblemSpriteMapping> m_sprites;
    Inject<contracts::IEmblemTierAdvanceSync> m_playerProfile;
    Inject<contracts::IInventory> m_inventory;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::INimbraAlbumContentProvider> m_contentProvider;
};

void InstallEmblemSteps(Container& c) {
    c.Single<EmblemRestoreStep, INimbraAlbumFlowStep>();
    c.Single<EmblemPopupStep, INimbraAlbumFlowStep>();
}

INSTALLER("App", InstallEmblemSteps);
COMPONENT(NimbraAlbumEmblemPopup);

}  // namespace
}  // namespace game::events::album
