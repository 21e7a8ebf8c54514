// A rule connects one kind of landing-screen step to the object that shows it. Each feature binds its own rules in its
// installer; the configuration orders them, and a kind without a rule is skipped.
//   landing::BindDirectRule<OfferManager>(c, LandingScreenEventTypes::OfferCheck);           a service
//   landing::BindSceneLocatorRule<JourneyMapButton>(c, LandingScreenEventTypes::JourneyUnlockCheck);   a component
// The source implements ILandingScreenEventSource. It must not throw, because a failed run ends in a new login.
#pragma once
#include "engine/scene/Scene.h"
#include "framework/ui/popups/ViewType.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::landing {

using contracts::ILandingScreenEventSource;
using contracts::LandingScreenEventTypes;
using Source = Ref<ILandingScreenEventSource>;

// --- locators

class IBannerLocator {
public:
    virtual ~IBannerLocator() = default;

    // Returns the first visible banner of exactly this class, or null.
    template <class T> Ref<T> GetOpenedBanner() { return FindBanner(ui::ViewType::Of<T>()).template As<T>(); }

protected:
    virtual Ref<Component> FindBanner(ui::ViewType type) = 0;
};

template <class TSource> class ISceneSourceLocator {
public:
    virtual ~ISceneSourceLocator() = default;
    virtual Ref<TSource> GetSource() = 0;  // Returns null if no loaded scene has an active one.
};

template <class T, class TSource = T> class SceneSourceLocator : public Object, public ISceneSourceLocator<TSource> {
public:
    Ref<TSource> GetSource() override { return Scenes::Find<T>(); }
};

// --- rules

class LandingScreenEventRuleBase : public Object,
                                   public contracts::ILandingScreenEventRule,
                                   public contracts::ILandingScreenStartupListener {
public:
    explicit LandingScreenEventRuleBase(LandingScreenEventTypes type) : m_type(type) {}

    LandingScreenEventTypes Type() const override { return m_type; }

    Task<bool> WantsToRunAsync(contracts::PopupContext context, CancelToken ct = {}) override;
    Task<int> RunAsync(contracts::PopupContext context, CancelToken ct = {}) override;
    Task<> OnLandingScreenReadyAsync(CancelToken ct = {}) override;

protected:
    virtual Source GetSource() = 0;  // It is called each time, because sources come and go with their scenes.

private:
    LandingScreenEventTypes m_type;
};

class DirectEventRule : public LandingScreenEventRuleBase {
public:
    DirectEventRule(LandingScreenEventTypes type, Func<Source> sourceProvider);
    DirectEventRule(LandingScreenEventTypes type, const Source& source);

protected:
    Source GetSource() override { return m_sourceProvider(); }

private:
    Func<Source> m_sourceProvider;
};

class BannerLocatorEventRule : public LandingScreenEventRuleBase {
public:
    using Accessor = Func<Source, IBannerLocator&>;
    BannerLocatorEventRule(LandingScreenEventTypes type, Ref<IBannerLocator> bannerLocator, Accessor sourceAccessor);

protected:
    Source GetSource() override { return m_sourceAccessor(*m_bannerLocator); }

private:
    Ref<IBannerLocator> m_bannerLocator;
    Accessor m_sourceAccessor;
};

class SceneLocatorEventRule : public LandingScreenEventRuleBase {
public:
    using Locator = Ref<ISceneSourceLocator<ILandingScreenEventSource>>;
    SceneLocatorEventRule(LandingScreenEventTypes type, Locator locator);
    Task<> OnLandingScreenReadyAsync(CancelToken ct = {}) override;  // Waits until the source is in the scene.

protected:
    Source GetSource() override { return m_locator->GetSource(); }

private:
    Locator m_locator;
};

// --- for installers

void BindDirectRule(Container& c, LandingScreenEventTypes type, Func<Source, Container&> sourceResolver);
void BindBannerRule(Container& c, LandingScreenEventTypes type, BannerLocatorEventRule::Accessor sourceAccessor);
void BindSceneLocatorRule(Container& c, LandingScreenEventTypes type, SceneLocatorEventRule::Locator locator);

template <class Service> void BindDirectRule(Container& c, LandingScreenEventTypes type) {
    BindDirectRule(c, type, [](Container& services) {
        auto source = services.Resolve<Service>().template As<ILandingScreenEventSource>();
        if (!source) throw BindingError(TypeName<Service>() + " is not a source of landing-screen steps.");
        return source;
    });
}

template <class T> void BindSceneLocatorRule(Container& c, LandingScreenEventTypes type) {
    BindSceneLocatorRule(c, type, New<SceneSourceLocator<T, ILandingScreenEventSource>>());
}

}  // namespace game::landing
