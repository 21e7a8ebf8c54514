// Plays on the track what was reached since the player saw it last: the golden gate opens, the track runs up tier by
// tier, pictures of the story are revealed, and the next gate closes. A tap skips to the end, but not past the story.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "engine/scene/Component.h"

namespace game::events::nimbrapass {

class NimbraPassDataProvider;
class NimbraPassEventManager;
class NimbraPassTierProgressBar;
class NimbraPassTrack;

class NimbraPassPopupAnimator : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    bool IsInProgress() const { return m_isInProgress; }

    void Skip() { m_skip.Cancel(); }

    // Ends when all is shown. A picture that was not shown yet, although its tier was, is shown now.
    Task<> PlayAsync(std::string eventId, int shownScore, CancelToken ct);

private:
    Task<> PlayTiersAsync(std::string eventId, int shownScore, CancelToken ct);
    Task<> ReachTierAsync(int tier, int price, bool isFirst, CancelToken ct);
    Task<> SkipToEndAsync(std::string eventId, CancelToken ct);
    Task<> ShowPictureAsync(std::string eventId, int tier, CancelToken ct);
    Task<> ShowMissedPicturesAsync(std::string eventId, CancelToken ct);
    void ShowBar(const std::string& eventId, int shownScore);

    Ref<Button> m_skipOverlayRaycastTarget;
    Ref<NimbraPassTrack> m_track;
    Ref<NimbraPassTierProgressBar> m_popupTierProgressBar;

    bool m_isInProgress = false;
    CancelSource m_skip;
    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
};

}  // namespace game::events::nimbrapass
