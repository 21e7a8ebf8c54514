/*
 * Turns a request for story pictures into an open popup. A signal reaches the controller, which
 * asks the factory for a popup and waits until it is closed or cancelled. The factory prepares the
 * bundle, loads the pictures by their numbers through IStoryBeatPictures, and only then shows the
 * popup and gives it its model. Picture names come from the bundle's configuration, so the bundle
 * must be prepared before its pictures are asked for.
 */
#include "events/ui/story/StoryBeats.h"

#include "engine/render/Sprite.h"
#include "events/ui/story/StoryBeatRevealPopup.h"
#include "framework/data/ListExt.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/INimbraPass.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/skins/StoryBeatConfiguration.h"

namespace game::events {
namespace {

using contracts::ShowStoryBeatRevealSignal;

class StoryBeatPictures : public Object, public IStoryBeatPictures {
public:
    bool IsStoryBeatConfigLoaded(const std::string& bundleName) override {
        return m_bundles->IsConfigurationLoaded(bundleName);
    }

    int Count(const std::string& bundleName) override { return static_cast<int>(Names(bundleName).size()); }

    Task<Ref<Sprite>> GetStoryBeatSpriteAsync(int index, std::string bundleName, CancelToken ct) override {
        auto name = NameAt(index, bundleName);
        if (name.empty()) co_return nullptr;
        co_return co_await m_bundles->LoadSubSpriteAsync(bundleName, name, name, ct);
    }

    Task<Ref<Sprite>> GetStoryBeatPreviewSpriteAsync(int index, std::string bundleName, CancelToken ct) override {
        auto name = NameAt(index, bundleName);
        if (name.empty()) co_return nullptr;
        // The sub-sprite's name differs from the asset's, so the bundle handler looks for the
        // picture's name followed by "_StoryBeat_Preview".
        co_return co_await m_bundles->LoadSubSpriteAsync(bundleName, name, "StoryBeat_Preview", ct);
    }

private:
    // A bundle that is not loaded gives an empty list, which makes Count return 0 and leaves
    // NameAt without a name.
    std::vector<std::string> Names(const std::string& bundleName) {
        auto configuration = m_bundles->GetConfiguration(bundleName);
        return configuration ? configuration->GetStoryBeatUIData().StoryBeatImageNames : std::vector<std::string>();
    }

    // An empty name means that there is no such picture. Both getters then return null without
    // asking the bundle.
    std::string NameAt(int index, const std::string& bundleName) {
        auto name = data::ListExt::At(Names(bundleName), index);
        if (name.empty()) LogError("The story " + bundleName + " has no picture " + std::to_string(index) + ".");
        return name;
    }

    Inject<contracts::IStoryBeatAssetBundleHandler> m_bundles;
};

class StoryBeatRevealPopupFactory : public Object, public IStoryBeatRevealPopupFactory {
public:
    Task<Ref<StoryBeatRevealPopup>> Create(records::RevealPopupData data, CancelToken ct) override {
        // After a new login, the story may be asked for before it has been loaded again.
        if (!co_await m_bundles->PrepareBundleAsync(data.StoryBeatAssetBundle, ct)) {
            LogError("The story " + data.StoryBeatAssetBundle + " cannot be shown, because its bundle is not loaded.");
            co_return nullptr;
        }
        std::vector<Task<Ref<Sprite>>> loading;
        // The loads are all started before the first is awaited. The images must keep the order of
        // UnviewedStories, because the model pairs the two lists by position: with {3, 4},
        // images[0] is picture 3 and is reported as 3. A picture that is missing stays in its
        // place as null, so the others do not shift.
        for (int index : data.UnviewedStories)
            loading.push_back(m_pictures->GetStoryBeatSpriteAsync(index, data.StoryBeatAssetBundle, ct));
        auto images = co_await WhenAll(std::move(loading));
        // This is the last check before something becomes visible. Nothing below suspends, so a
        // popup that was shown reaches the caller, who can close it.
        ct.ThrowIfCancelled();

        auto popup = ui::PopupHost::Show<StoryBeatRevealPopup>();
        if (!popup) co_return nullptr;
        // The reports are connected before the model is set, because setting it may start the
        // reveal, which reports at once.
        if (m_reports) popup->OnUserInteraction().Add(m_reports, &IStoryBeatReports::OnUserInteraction);
        popup->SetModel(New<StoryBeatRevealPopupModel>(std::move(images), data.UnviewedStories,
                                                       data.AutoScrollingEnabled, data.ClosingAllowed, data.RevealMode,
                                                       data.StartIndex));
        co_return popup;
    }

private:
    Inject<IStoryBeatPictures> m_pictures;
    Inject<contracts::IStoryBeatAssetBundleHandler> m_bundles;
    // Without a binding the popup still works, but nobody receives its reports.
    Inject<IStoryBeatReports> m_reports{Optional};
};

// Shows the pictures that a signal asks for. Its sender waits for the completion, so that comes in every case.
class StoryBeatRevealController : public Object, public IInitialize, public IDisposable {
public:
    void Initialize() override {
        m_subscription = Signals::Connect<ShowStoryBeatRevealSignal>(this, &StoryBeatRevealController::OnShow);
    }

    void Dispose() override {
        // The subscription ends first, so that no new popup begins while the running ones are
        // cancelled.
        m_subscription.Dispose();
        m_disposed.Cancel();
    }

private:
    void OnShow(const ShowStoryBeatRevealSignal& signal) { HandleAsync(signal).Forget(); }

    // The signal is taken by value, because the coroutine goes on after OnShow has returned and
    // its reference may be gone.
    Task<> HandleAsync(ShowStoryBeatRevealSignal signal) {
        // Either side can end the display: the disposal of this controller or the sender of the
        // signal.
        auto eitherEnds = CancelSource::Linked({m_disposed.Token(), signal.CancellationToken});
        auto ct = eitherEnds.Token();
        // It is declared outside the try block so that the cancel handler can close it. It is
        // still null if the cancellation came during Create.
        Ref<StoryBeatRevealPopup> popup;
        try {
            popup = co_await m_factory->Create(*signal.Data, ct);
            // The wait also ends when the reference itself turns null, since there is then no
            // popup left to ask.
            if (popup) co_await WaitUntil([popup] { return !popup || popup->IsClosed(); }, ct);
        } catch (const CancelledError&) {
            if (popup) popup->Close();
        } catch (...) { LogException("StoryBeatRevealController", std::current_exception()); }
        signal.Complete();
    }

    Inject<IStoryBeatRevealPopupFactory> m_factory;
    CancelSource m_disposed;
    Token m_subscription;
};

void InstallStories(Container& c) {
    c.Single<StoryBeatPictures, IStoryBeatPictures>();
    c.Single<StoryBeatRevealPopupFactory, IStoryBeatRevealPopupFactory>();
    c.Single<StoryBeatRevealController>();
}

INSTALLER("App", InstallStories);

}  // namespace
}  // namespace game::events
