/*
 * Carries out landing-screen steps by handing each one to a source object, which the rules find in
 * different ways: through a function, an opened banner or a loaded scene. The base class asks the
 * source whether it wants to run, starts a step on it and waits until the step reports its
 * completion. The Bind functions register the rules in the container under both the interface for
 * running and the one for startup.
 */
#include "shared/landing/LandingScreenRules.h"

#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::landing {

using namespace contracts;

Task<bool> LandingScreenEventRuleBase::WantsToRunAsync(PopupContext, CancelToken) {
    auto source = GetSource();
    // A source that is not there counts as one that does not want to run.
    co_return source && source->WantsToRun(m_type);
}

Task<int> LandingScreenEventRuleBase::RunAsync(PopupContext context, CancelToken ct) {
    auto source = GetSource();
    // The source is looked up again, because it may have gone since WantsToRunAsync. The step then
    // counts as having opened no popups.
    if (!source || ct.IsCancelled()) co_return 0;
    auto step = New<LandingScreenEvent>(context.CurrentPopupCount, m_type);
    source->StartLandingScreenEvent(step);
    bool popupOpened = co_await step->WaitForCompletionObservableAsync(ct);
    // An opened popup counts as at least one, even if the source left AddPopupCount at 0: 0 gives
    // 1 and 3 gives 3. If none opened, AddPopupCount is ignored.
    co_return popupOpened ? std::max(1, step->AddPopupCount) : 0;
}

// By default a rule has nothing to wait for. SceneLocatorEventRule overrides this, because its
// source may appear later than the rule.
Task<> LandingScreenEventRuleBase::OnLandingScreenReadyAsync(CancelToken) { return CompletedTask(); }

DirectEventRule::DirectEventRule(LandingScreenEventTypes type, Func<Source> sourceProvider)
    : LandingScreenEventRuleBase(type), m_sourceProvider(std::move(sourceProvider)) {}

// The lambda holds its own reference, so the source lives at least as long as the rule's function.
DirectEventRule::DirectEventRule(LandingScreenEventTypes type, const Source& source)
    : DirectEventRule(type, Func<Source>([source] { return source; })) {}

BannerLocatorEventRule::BannerLocatorEventRule(LandingScreenEventTypes type, Ref<IBannerLocator> bannerLocator,
                                               Accessor sourceAccessor)
    : LandingScreenEventRuleBase(type),
      m_bannerLocator(std::move(bannerLocator)),
      m_sourceAccessor(std::move(sourceAccessor)) {}

SceneLocatorEventRule::SceneLocatorEventRule(LandingScreenEventTypes type, Locator locator)
    : LandingScreenEventRuleBase(type), m_locator(std::move(locator)) {}

Task<> SceneLocatorEventRule::OnLandingScreenReadyAsync(CancelToken ct) {
    // The lambda copies the locator instead of capturing the rule, so the condition can still be
    // checked if the rule goes away during the wait.
    return WaitUntil([locator = m_locator] { return static_cast<bool>(locator->GetSource()); }, std::move(ct));
}

template <class Rule> static void BindRule(Container& c, Func<Ref<Rule>, Container&> make) {
    c.SingleFrom<Rule, ILandingScreenEventRule, ILandingScreenStartupListener>(std::move(make));
}

void BindDirectRule(Container& c, LandingScreenEventTypes type, Func<Source, Container&> sourceResolver) {
    BindRule<DirectEventRule>(c, [=](Container& services) {
        // The container owns the rule, so it outlives the pointer.
        return New<DirectEventRule>(type, Func<Source>([=, owner = &services] { return sourceResolver(*owner); }));
    });
}

void BindBannerRule(Container& c, LandingScreenEventTypes type, BannerLocatorEventRule::Accessor sourceAccessor) {
    // The type and the accessor are captured by value, because the factory may run long after this
    // function has returned.
    BindRule<BannerLocatorEventRule>(c, [=](Container& services) {
        return New<BannerLocatorEventRule>(type, services.Resolve<IBannerLocator>(), sourceAccessor);
    });
}

void BindSceneLocatorRule(Container& c, LandingScreenEventTypes type, SceneLocatorEventRule::Locator locator) {
    BindRule<SceneLocatorEventRule>(c, [=](Container&) { return New<SceneLocatorEventRule>(type, locator); });
}

class PopupHostBannerLocator : public Object, public IBannerLocator {
    Ref<Component> FindBanner(ui::ViewType type) override {
        // Subclasses are refused to keep the promise of GetOpenedBanner, which casts the result to
        // the requested class.
        if (!ui::PopupHost::HasInstance()) return nullptr;
        return ui::PopupHost::GetOpenedBanner(type, /*allowSubclass=*/false);
    }
};

static void InstallBannerLocator(Container& c) { c.Single<PopupHostBannerLocator, IBannerLocator>(); }

INSTALLER("App", InstallBannerLocator);

}  // namespace game::landing
