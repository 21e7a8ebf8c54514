// The journey map, as the play screen's progress row uses it.
#pragma once
#include "shared/Forward.h"
#include "shared/contracts/IHomePopups.h"

namespace game::records {
struct WorldData;
}  // namespace game::records

namespace game::shell {
class PlayScreen;
}

namespace game::journey {

class ProgressVisualisation;

// Each animation calls back once, however it ends.
class IJourneyMapUnlocks : public virtual contracts::IJourneyMapPopup {
public:
    virtual void Setup(const Ref<shell::PlayScreen>& playScreen, Action<> onOnboardingDone) = 0;
    virtual void PlayChapterUnlock(const records::ChapterData& chapter, Action<> onComplete) = 0;
    // It shows the rewards through the row before it calls back.
    virtual void PlayWorldUnlock(const records::WorldData& world, const Ref<ProgressVisualisation>& row, bool endOfDots,
                                 Action<> onComplete) = 0;
};

}  // namespace game::journey
