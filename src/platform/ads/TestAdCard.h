// TestAdCard takes the place of every advert. It says that it is a test, runs for a moment and can be closed early.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::ads {

class TestAdCard : public ui::Popup {
public:
    // onEnded is called once, when the card is gone, and gets whether it ran to its end.
    static Ref<TestAdCard> Play(Action<bool> onEnded);

    void Describe(Fields& f) override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    Ref<ui::ProgressBar> m_progress;
    float m_seconds = 2, m_elapsed = 0;
    Action<bool> m_onEnded;
};

}  // namespace game::ads
