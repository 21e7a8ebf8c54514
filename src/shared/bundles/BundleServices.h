// Gives the assets behind the content bundles their services.
#pragma once
#include "engine/core/Container.h"

namespace game::bundles {

// It waits until all services are constructed, because some of them need the assets in turn.
class BundleWiring : public Object, public IInitialize {
public:
    void Initialize() override;

private:
    Inject<Container> m_container;
};

}  // namespace game::bundles
