// Switches items of a scroll view off while they are outside its viewport.
#pragma once
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class CullTarget;

class ScrollViewCulling : public runtime::SceneBehaviour {
public:
    void OnStart() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

    void Register(const Ref<CullTarget>& target) { m_cullTargets.push_back(target); }

    void Unregister(const Ref<CullTarget>& target);
    void CheckCulling();
    void Refresh();

    const Ref<game::ScrollView>& ScrollView() const { return m_scrollView; }

private:
    void OnScrolled(Vec2) { m_shouldUpdate = true; }

    Ref<game::ScrollView> m_scrollView;
    std::vector<Ref<CullTarget>> m_cullTargets;
    bool m_shouldUpdate = false;
};

class CullTarget : public runtime::SceneBehaviour {
public:
    ENUM_MEMBER(Mode, DisableGraphic, DisableObject)

    void Describe(Fields& f) override { f("m_mode", m_mode); }

    void OnAwake() override;
    void OnStart() override;
    void OnDestroyed() override;
    void CheckCulling();

private:
    bool IsInViewport() const;

    Mode m_mode = Mode::DisableGraphic;
    Ref<ScrollViewCulling> m_culling;
    Ref<Graphic> m_graphic;
};

}  // namespace game::ui
