// NimbraPassNarrativeTier: a picture of the story beside the tier that uncovers it. A tap tells the story so far.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "engine/scene/Component.h"

namespace game::events {

class IStoryBeatPictures;
class NimbraPassEvent;

namespace nimbrapass {

class NimbraPassDataProvider;
class NimbraPassEventManager;

class NimbraPassNarrativeTier : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    // The tier that owns the view shows its locked or its unlocked half.
    void Setup(int tierIndex, const Ref<NimbraPassEvent>& evt);
    void OnViewStoryBeatsClicked();

private:
    Task<> LoadPreviewAsync(std::string bundleName, int index, CancelToken ct);
    Task<> ShowStoryBeatsAsync();

    Ref<Image> m_lockedPreviewImage, m_unlockedPreviewImage;
    Ref<RichText> m_lockedProgressText, m_unlockedProgressText;
    Ref<Button> m_viewStoryBeatsButton;

    int m_tierIndex = -1;
    std::string m_eventId;
    CancelSource m_loading;  // It is cancelled when another tier is set.

    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
    Inject<IStoryBeatPictures> m_pictures;
};

}  // namespace nimbrapass
}  // namespace game::events
