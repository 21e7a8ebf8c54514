// Names the level that opens a page, for as long as the player has not reached it.
#include "framework/data/StoredFields.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IInventory.h"

namespace game::shell {

class LevelTeaser : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { STORED(m_text, m_level); }

    void OnStart() override {
        if (m_progress->CurrentSagaLevel() >= m_level) return;
        m_text->SetArgument("Value", m_level);
        m_text->SetKey("ORB_ROOM/opensAtLevel");
    }

private:
    Ref<ui::LocalizedRichText> m_text;
    int m_level = 0;
    Inject<contracts::ICoreProgress> m_progress;
};

COMPONENT(LevelTeaser);

}  // namespace game::shell
