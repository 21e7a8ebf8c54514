// DynamicContent is the base of small widgets that draw one value of a provider among their parents.
#pragma once
#include "shared/ui/controls/PlayerWidgets.h"

namespace game::teams {

// A widget draws only when its provider announces a change.
template <class T> class DynamicContent : public Component {
public:
    void OnEnabled() override {
        Initialize();
        Subscribe();
    }

    void OnDisabled() override { m_updater.Dispose(); }

    void TriggerUpdate() {
        if (Provider) UpdateContent();
    }

protected:
    virtual void Subscribe() { SubscribeTo(GetProvider<T>(Owner())); }

    virtual void UpdateContent() = 0;
    virtual void Initialize() = 0;

    void SubscribeTo(const Ref<T>& provider) {
        Provider = provider;
        if (auto updates = provider.template As<ui::IDynamicUpdate>())
            m_updater = updates->OnContentUpdate().Add(this, &DynamicContent::TriggerUpdate);
    }

    template <class C> Ref<C> GetComponentOrThrow(bool includeChildren = false) const {
        auto component = includeChildren ? Owner()->template FindInChildren<C>(Include::Inactive) : Find<C>();
        if (!component)
            throw Error("No " + std::string(TypeName<C>()) + " component on " + Class().Name() + ", sceneObject " +
                        Owner()->Name());
        return component;
    }

    template <class C> static Ref<C> GetProvider(const Ref<Entity>& object) {
        auto provider = object->FindInParents<C>();
        if (!provider)
            throw Error("Could not find content provider " + std::string(TypeName<C>()) + " in object " +
                        object->Name());
        return provider;
    }

    Ref<T> Provider;

private:
    Token m_updater;
};

}  // namespace game::teams
