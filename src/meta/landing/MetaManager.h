// MetaManager loads the home scene and shows the notice of an optional update, each when a signal asks for it.
#pragma once
#include "framework/runtime/Initializable.h"

namespace game::landing {

class MetaManager : public Object, public runtime::IInitializableWithInit {
public:
    static constexpr const char* META_SCENE = "DezeroRava";

    void Init() override;
    void Reset() override;

    void BeforeReset() override {}

    bool IsInit() const override { return m_isInit; }

    static bool IsOnMetaScene();
    Task<> LoadLevelAsync();

private:
    void OnLoadMetaScene();
    void OnSoftForceUpdate();

    bool m_isInit = false;
};

}  // namespace game::landing
