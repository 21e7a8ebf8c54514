// The pictures of a pass's tokens in rows of rewards: larger heaps for larger amounts.
#include "engine/render/Sprite.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/EventSkin.h"

namespace game::events {

class NimbraPassEvent;
class SeasonPassEvent;

namespace {

class PassTokenSprites : public Object, public contracts::IPassTokenSprites {
public:
    Ref<Sprite> GetSeasonPassTokenRewardSprite(const std::string& itemId, int amount) override {
        auto pass = CurrentPass();
        if (!pass) return nullptr;
        auto skin = m_eventManager->GetEventSkin(pass);
        if (!skin) {
            LogError("No Event skin found for event " + pass->configuration);
            return nullptr;
        }
        auto& thresholds = m_gameParameters->Data()->tokenRewardsIconThresholds;
        if (!thresholds.empty()) return Or(OfAmount(*skin, thresholds, amount), *skin);
        bool isDoubled = itemId == "SeasonPassToken" && m_passDoublerService->IsDoublerEnabled();
        return Or(isDoubled && skin->DoublerTokenSprite() ? skin->DoublerTokenSprite() : skin->SingleTokenSprite(),
                  *skin);
    }

private:
    Ref<Event> CurrentPass() {
        auto season = m_eventManager->GetCurrentEventOf(&KeyName<SeasonPassEvent>, /*ignoreGameMode=*/false);
        return season ? season : m_eventManager->GetCurrentEventOf(&KeyName<NimbraPassEvent>, /*ignoreGameMode=*/false);
    }

    // One threshold ends the small heaps, and a second one the medium heaps.
    static Ref<Sprite> OfAmount(const skins::EventSkin& skin, const std::vector<int>& thresholds, int amount) {
        if (amount < 2) return skin.SingleTokenSprite();
        if (amount <= thresholds[0]) return skin.SmallBundleTokenSprite();
        return amount <= thresholds[thresholds.size() > 1] ? skin.MediumBundleTokenSprite()
                                                           : skin.BigBundleTokenSprite();
    }

    static Ref<Sprite> Or(const Ref<Sprite>& chosen, const skins::EventSkin& skin) {
        return chosen ? chosen : skin.TokenIconSprite();
    }

    Inject<EventManager> m_eventManager;
    Inject<contracts::IPassDoublerService> m_passDoublerService;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

// A picture that was drawn as a doubled token becomes a plain one when the doubler ends.
class SeasonPassTokenAssetCheck : public Component {
public:
    void OnEnabled() override {
        m_isRunning = m_passDoublerService->IsDoublerEnabled();
        if (m_isRunning) m_doubledSprite = TokenSprite();
    }

    void OnFrame() override {
        if (!m_isRunning || m_passDoublerService->IsDoublerEnabled()) return;
        m_isRunning = false;
        auto image = Find<Image>();
        if (m_doubledSprite && image->GetSprite() == m_doubledSprite) image->SetSprite(TokenSprite());
    }

private:
    Ref<Sprite> TokenSprite() { return m_sprites->GetSeasonPassTokenRewardSprite("SeasonPassToken", /*amount=*/1); }

    bool m_isRunning = false;
    Ref<Sprite> m_doubledSprite;
    Inject<contracts::IPassTokenSprites> m_sprites;
    Inject<contracts::IPassDoublerService> m_passDoublerService;
};

void InstallPassTokenSprites(Container& c) { c.Single<PassTokenSprites, contracts::IPassTokenSprites>(); }

COMPONENT(SeasonPassTokenAssetCheck);
INSTALLER("App", InstallPassTokenSprites);

}  // namespace
}  // namespace game::events
