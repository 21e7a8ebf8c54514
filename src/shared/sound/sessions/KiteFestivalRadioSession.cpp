#include "shared/sound/sessions/KiteFestivalRadioSession.h"

#include "audio/Core.h"
#include "engine/core/Game.h"

namespace game::sound {

using audio::Core, audio::IRadioSession;

void KiteFestivalRadioModule::EventStrings::Describe(Fields& f) {
    f("LaunchKite", LaunchKite)("ChestPopup", ChestPopup)("ScoreTrophyLeaderboard", ScoreTrophyLeaderboard);
    f("ScoreTrophyCollect", ScoreTrophyCollect)("ScoreAddComplete", ScoreAddComplete)("ScoreAddStart", ScoreAddStart);
}

void KiteFestivalRadioModule::ScoreWrapper::Describe(Fields& f) {
    f("KiteFly", KiteFly)("KiteDeploy", KiteDeploy)("MinScore", MinScore);
}

void KiteFestivalRadioModule::Describe(Fields& f) {
    RemoteRadioModule::Describe(f);
    f("ScoreEvents", ScoreEvents)("Events", Events);
}

Ref<IRadioSession> KiteFestivalRadioModule::InstantiateSession() {
    return New<KiteFestivalRadioSession>(Ref<KiteFestivalRadioModule>(this));
}

void KiteFestivalRadioSession::Connect() {
    auto& events = Mod()->Events;
    Bind<OnKiteLaunch>(this, &KiteFestivalRadioSession::HandleKiteLaunch);
    Bind<OnKiteAnimationEnd>(this, &KiteFestivalRadioSession::HandleKiteAnimationEnd);
    Bind<OnTrophyCollect>(events.ScoreTrophyCollect);
    Bind<OnScoreAddStart>(events.ScoreAddStart);
    Bind<OnScoreTrophyLeaderboard>(events.ScoreTrophyLeaderboard);
    Bind<OnScoreAddComplete>(events.ScoreAddComplete);
    Bind<OnChestPopup>(events.ChestPopup);
}

void KiteFestivalRadioSession::HandleKiteLaunch(const OnKiteLaunch& signal) {
    Core::PostEvent(Mod()->Events.LaunchKite);
    if (auto event = GetScoreWrapper(signal.KiteCount).KiteFly; !event.empty()) Core::PostEvent(event);
}

void KiteFestivalRadioSession::HandleKiteAnimationEnd(const OnKiteAnimationEnd& signal) {
    if (auto event = GetScoreWrapper(signal.KiteCount).KiteDeploy; !event.empty()) Core::PostEvent(event);
}

KiteFestivalRadioModule::ScoreWrapper KiteFestivalRadioSession::GetScoreWrapper(int kiteCount) const {
    const KiteFestivalRadioModule::ScoreWrapper* best = nullptr;
    for (auto& entry : Mod()->ScoreEvents)
        if (entry.MinScore <= kiteCount && (!best || entry.MinScore > best->MinScore)) best = &entry;
    return best ? *best : KiteFestivalRadioModule::ScoreWrapper();
}

CONFIG_ASSET(KiteFestivalRadioModule);

}  // namespace game::sound
