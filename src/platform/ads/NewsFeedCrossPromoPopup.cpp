// NewsFeedCrossPromoPopup frames the news feed that the platform's advertising service draws.
#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "engine/scene/Entity.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::ads {

class NewsFeedCrossPromoPopup : public ui::Popup, public contracts::INewsFeedPopup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        f("Container", m_container)("EditorNewsFeed", m_editorNewsFeed);
    }

    // The popup can close only once its host has taken it in, which is after it was enabled.
    void OnStart() override {
        auto ads = Ads();
        if (!ads) return CloseImmediate();
        Area feed = ads->GetNewsFeedSize(Screen::Size().x, Screen::Size().y);
        if (feed.min != Vec2() || feed.max != Vec2()) m_container->Rect().SetAnchors(feed.min, feed.max);
        m_editorNewsFeed->SetActive(false);
        ads->ShowAds(PLACEMENT);
    }

    void OnDisabled() override {
        if (auto ads = Ads()) ads->HideAds(PLACEMENT);
    }

    void BackButtonPress() override { CloseImmediate(); }

private:
    static constexpr const char* PLACEMENT = "NewsFeed.xp";

    Ref<contracts::IOsprinAds> Ads() {
        auto services = m_osprinServiceServiceLocator->Services();
        return services ? services->OsprinAds() : nullptr;
    }

    Ref<Entity> m_container, m_editorNewsFeed;
    Inject<contracts::IOsprinServiceServiceLocator> m_osprinServiceServiceLocator;
};

COMPONENT(NewsFeedCrossPromoPopup);

}  // namespace game::ads
