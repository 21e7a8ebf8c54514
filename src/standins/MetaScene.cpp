// Loads the home scene when a level is left.
#include "engine/scene/Scene.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class MetaScene : public Object, public IInitialize {
public:
    void Initialize() override { Signals::Connect<contracts::LoadMetaSceneEvent>(this, &MetaScene::Load); }

private:
    void Load() { Scenes::Load("DezeroRava"); }
};

void InstallMetaScene(Container& c) { c.Single<MetaScene>(); }

STAND_IN(InstallMetaScene);

}  // namespace
}  // namespace game::standins
