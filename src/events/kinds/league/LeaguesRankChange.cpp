// Plays on the league's page what the end of a league means: the ladder up or down, or the player's own row.
#include "engine/scene/Scene.h"
#include "events/kinds/league/LeaguesPopups.h"
#include "events/kinds/league/LeaguesTabTutorial.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/shell/navigation/ScrollNavigationHandler.h"
#include "shared/skins/LeagueAssets.h"

namespace game::events::league {
namespace {

using ui::PopupHost;

void ScrollHome() {
    if (auto pages = Scenes::Find<shell::ScrollNavigationHandler>()) pages->ScrollToPlayScreen();
}

class LeaguesPromotionDemotionTabHandler : public ui::ControlBase, public ILeaguesRankChange {
public:
    void Describe(Fields& f) override { STORED(m_leaguesRankUpPopup, m_leaguesTabTutorialHandler); }

    Task<> StartPromotionFlowAsync(int nextRankId, CancelToken ct) override {
        int oldRankId = m_leaguesDataProvider->GetCurrentRankId();  // The prize's answer might bring another league.
        auto either = CancelSource::Linked({ct, DestroyToken()});
        if (co_await m_leaguesController->ClaimEndReward(IdOfLeague(), either.Token()))
            co_await Delay(2, either.Token());  // Until the coins have landed.
        m_leaguesDataContainer->SetLastSeenRank(nextRankId);
        auto ranks = ShowLadder(nextRankId, /*isPromotion=*/true);
        if (!ranks) co_return;
        co_await Logged(
            ranks->OpenAndScrollToRank(oldRankId - 1, nextRankId - 1, either.Token(), /*blockInputs=*/true));

        co_await Logged(CelebrateAsync(ranks, nextRankId, either.Token()));
        ct.ThrowIfCancelled();
        co_await CloseAsync(ranks);
    }

    Task<> StartDemotionFlowAsync(int nextRankId, CancelToken ct) override {
        int oldRankId = m_leaguesDataProvider->GetCurrentRankId();
        auto either = CancelSource::Linked({ct, DestroyToken()});
        auto ranks = ShowLadder(nextRankId, /*isPromotion=*/false);
        m_leaguesDataContainer->SetLastSeenRank(nextRankId);
        if (!ranks) co_return;
        co_await Logged(
            ranks->OpenAndScrollToRank(oldRankId - 1, nextRankId - 1, either.Token(), /*blockInputs=*/true));
        co_await Settled(Delay(2, either.Token()));
        ct.ThrowIfCancelled();
        co_await CloseAsync(ranks);
    }

    Task<> StartSameRankFlowAsync(int /*nextRankId*/, CancelToken ct) override {
        constexpr float MOST_SECONDS = 3;
        auto highlight = CancelSource::Linked({ct, DestroyToken()});
        highlight.CancelAfter(MOST_SECONDS);
        co_await m_leaguesTabTutorialHandler->SameRankHighlightAsync(highlight.Token());
        ct.ThrowIfCancelled();
        co_await m_leaguesController->ClaimEndReward(IdOfLeague(), ct);
        ScrollHome();
    }

private:
    std::string IdOfLeague() {
        auto evt = m_leaguesDataProvider->GetLeaguesEvent();
        return evt ? evt->Id() : "";
    }

    Ref<LeagueRanksPopup> ShowLadder(int nextRankId, bool isPromotion) {
        auto templates = m_leaguesDataProvider->GetTemplates();
        auto original = templates ? templates->m_leagueRanksPopupTemplate : nullptr;
        auto ranks = original ? PopupHost::Show<LeagueRanksPopup>(original->Find<ui::Popup>()) : nullptr;
        if (ranks)
            ranks->OnCloseActions().push_back(
                [controller = Ref<LeaguesController>(m_leaguesController), nextRankId, isPromotion] {
                    controller->OnRankChanged(nextRankId, isPromotion);
                    ScrollHome();
                });
        return ranks;
    }

    static Task<> CloseAsync(Ref<LeagueRanksPopup> ranks) {
        if (ranks) ranks->Close();
        co_await WaitUntil([ranks] { return !ranks || ranks->IsClosed(); });
    }

    Task<> CelebrateAsync(Ref<LeagueRanksPopup> ranks, int nextRankId, CancelToken ct) {
        ct.ThrowIfCancelled();
        auto popup = PopupHost::Show<LeaguesRankUpPopup>(m_leaguesRankUpPopup->Find<ui::Popup>());
        if (!popup || !ranks) co_return;
        popup->HighlightNewRank(ranks, nextRankId);
        co_await WaitUntil([popup] { return !popup || popup->IsClosed(); }, ct);
    }

    Ref<Entity> m_leaguesRankUpPopup;
    Ref<LeaguesTabTutorialHandler> m_leaguesTabTutorialHandler;
    Inject<LeaguesDataProvider> m_leaguesDataProvider;
    Inject<LeaguesController> m_leaguesController;
    Inject<LeaguesDataContainerAdapter> m_leaguesDataContainer;
};

COMPONENT(LeaguesPromotionDemotionTabHandler);

}  // namespace
}  // namespace game::events::league
