// Names the level that opens a page, for as long as the player has not reached it.
#include "framework/data/StoredFields.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IInventory.h"
#include "shared/parameters/ParameterViews.h"

namespace game::shell {

class LevelTeaser : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { STORED(m_text, m_level); }

    void OnStart() override {
        if (m_progress->CurrentSagaLevel() >= m_level->amount) return;
        m_text->SetArgument("Value", m_level->amount);
        m_text->SetKey("ORB_ROOM/opensAtLevel");
    }

private:
    Ref<ui::LocalizedRichText> m_text;
    Ref<parameters::GenericAmount> m_level;
    Inject<contracts::ICoreProgress> m_progress;
};

COMPONENT(LevelTeaser);

}  // namespace game::shell
