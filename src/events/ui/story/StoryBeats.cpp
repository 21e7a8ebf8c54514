#include "events/ui/story/StoryBeats.h"

#include "engine/render/Sprite.h"
#include "events/ui/story/StoryBeatRevealPopup.h"
#include "framework/data/ListExt.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/INimbraPass.h"
#include "shared/skins/StoryBeatConfiguration.h"

namespace game::events {
namespace {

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
        co_return co_await m_bundles->LoadSubSpriteAsync(bundleName, name, "StoryBeat_Preview", ct);
    }

private:
    std::vector<std::string> Names(const std::string& bundleName) {
        auto configuration = m_bundles->GetConfiguration(bundleName);
        return configuration ? configuration->GetStoryBeatUIData().StoryBeatImageNames : std::vector<std::string>();
    }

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
        if (!m_pictures->IsStoryBeatConfigLoaded(data.StoryBeatAssetBundle)) {
            LogError("The story " + data.StoryBeatAssetBundle + " cannot be shown, because its bundle is not loaded.");
            co_return nullptr;
        }
        std::vector<Task<Ref<Sprite>>> loading;
        for (int index : data.UnviewedStories)
            loading.push_back(m_pictures->GetStoryBeatSpriteAsync(index, data.StoryBeatAssetBundle, ct));
        auto images = co_await WhenAll(std::move(loading));
        ct.ThrowIfCancelled();

        auto popup = ui::PopupHost::Show<StoryBeatRevealPopup>();
        if (!popup) co_return nullptr;
        if (m_reports) popup->OnUserInteraction().Add(m_reports, &IStoryBeatReports::OnUserInteraction);
        popup->SetModel(New<StoryBeatRevealPopupModel>(std::move(images), data.UnviewedStories,
                                                       data.AutoScrollingEnabled, data.ClosingAllowed, data.RevealMode,
                                                       data.StartIndex));
        co_return popup;
    }

private:
    Inject<IStoryBeatPictures> m_pictures;
    Inject<IStoryBeatReports> m_reports{Optional};
};

void InstallStories(Container& c) {
    c.Single<StoryBeatPictures, IStoryBeatPictures>();
    c.Single<StoryBeatRevealPopupFactory, IStoryBeatRevealPopupFactory>();
}

INSTALLER("App", InstallStories);

}  // namespace
}  // namespace game::events
