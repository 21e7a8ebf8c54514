/*
 * Walks through the game's screens in several languages and saves a picture of each, with a list
 * of the texts it shows. PictureScreens creates the tool's objects, sets language and target, and
 * lets one provider after the other show its screens. Popups, event templates and other templates
 * are put up in turn, and each ends in TakeScreenshot, which waits, writes both files and counts.
 * Because a picture takes in the whole screen, everything runs strictly one after the other, and a
 * screen must be gone before the next appears.
 */
#include "devtools/cheats/localisation/LocalizationScreenshots.h"

#include "devtools/cheats/menu/CheatPopups.h"
#include "engine/core/Game.h"
#include "engine/core/Statics.h"
#include "engine/files/Files.h"
#include "engine/render/Drawing.h"
#include "engine/render/ImageFile.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "framework/data/ContentListing.h"
#include "framework/data/StringUtils.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::devtools {

using ui::Localizer;
using ui::PopupHost;
using Screenshots = Ref<LocalizationScreenshots>;

constexpr int JPEG_QUALITY = 85;
constexpr float SETTLE_SECONDS = 0.9f;  // By then popups have filled themselves, and the driver has checked them.

// An empty folder gives no slash: "Shop" becomes "Shop/", and "" stays "".
static std::string InFolder(const std::string& folder) { return folder.empty() ? "" : folder + "/"; }

// --- Files

void JPEGEncodingEngine::SaveScreenshot(const std::string& path) { Save(*Drawing::Picture(), path); }

void JPEGEncodingEngine::Save(const Texture& texture, const std::string& path) {
    if (auto written = Files::Write(path, WriteJpeg(texture, m_quality)); !written) throw Error(written.message);
}

std::string LocalizedElementMarker::BuildUniquenessHash(const std::string& key, const std::string& actualContent,
                                                        const Entity& object) {
    // The path tells apart two labels with the same key and text. The shown text is part of the
    // hash too, so a changed text changes the hash while the key stays.
    return data::StringUtils::MD5(key + ":" + object.Path() + ":" + actualContent);
}

LocalizedScreen LocalizedScreen::Of(std::string name, const Entity& object) {
    LocalizedScreen screen{.name = std::move(name)};
    for (auto& label : object.FindAllInChildren<ui::LocalizedRichText>()) {
        auto& key = label->LocalizationKey();
        // A label without a key has no entry that a translator could look up.
        if (key.empty()) continue;
        auto hash = LocalizedElementMarker::BuildUniquenessHash(key, label->Text(), *label->Owner());
        screen.elements.push_back({.key = key, .uniquenessHash = hash});
    }
    return screen;
}

void LocalizationScreenshots::SetTarget(std::string folder, std::string locale) {
    // This must run before TakeScreenshot, and not while one is waiting, since the folder and the
    // language are read only after the wait.
    m_folder = std::move(folder);
    m_locale = std::move(locale);
}

Task<> LocalizationScreenshots::TakeScreenshot(Ref<Entity> object, std::string screenshotName) {
    co_await DelayReal(SETTLE_SECONDS, DestroyToken());
    // The screen may have been destroyed during the wait. Then no file is written and nothing is
    // counted.
    if (!object) co_return;
    std::ranges::replace(screenshotName, '/', '-');  // So that one folder shows a screen's languages side by side.
    // Folder "out", screen "UI/Shop" and language "de-DE" give "out/UI-Shop.de-DE.jpg" and a .json
    // beside it. Two screens with the same name would overwrite each other.
    auto path = m_folder + "/" + screenshotName + "." + m_locale;
    // The picture takes in all that is drawn, while the list of texts covers only the labels below
    // the object.
    JPEGEncodingEngine(JPEG_QUALITY).SaveScreenshot(path + ".jpg");
    auto texts = ToJson(LocalizedScreen::Of(screenshotName, *object));
    if (auto written = Files::Write(path + ".json", texts); !written) throw Error(written.message);
    ++m_count;
}

void LocalizationScreenshots::DestroyCheats(const Ref<Entity>& root) {
    // Hidden controls are removed as well, so that none can turn up during the wait before the
    // picture.
    for (auto& control : root->FindAllInChildren<OpenCheats>(Include::Inactive)) DestroyNow(control->Owner());
}

COMPONENT(LocalizationScreenshots);

// The flag belongs to the class, so destroying the tool's objects does not clear it.
STATIC_RESET(EndScreenshots) { LocalizationScreenshots::IsRunning = false; }

// --- Popups

void PopupLocalizationScreenshotContentProvider::SetActive(bool active) { Owner()->SetActive(active); }

static Task<> PicturePopup(std::string path, Screenshots screenshots) {
    auto original = Assets::TryGet<ui::Popup>(path);
    if (!original || !original->IncludeInScreenshots()) co_return;
    auto own = original->Find<IPopupScreenshotContentProvider>();
    // The content is needed before the popup exists, so it is asked of the template. The pictures
    // are later taken by the component of the shown copy.
    auto popup = PopupHost::Show(original, own ? own->DefaultLocalizationScreenshotContent() : data::Values());
    if (!popup) co_return;
    popup->PlayAppearAnimation();
    popup->ShowPopupPreview(0);
    auto provider = popup->OwnerPtr()->FindInChildren<IPopupScreenshotContentProvider>();
    auto picture = provider ? provider->CoIterateLocalizationScreenshotContent(screenshots)
                            : screenshots->TakeScreenshot(popup->Owner(), "UI/" + path.substr(path.rfind('/') + 1));
    // Waiting this way holds a failure back until Result is called below. The popup is thus closed
    // even if its picture failed, and does not stand in front of the next one.
    co_await Settled(picture);
    // Close actions belong to whoever opens the popup in the game.
    PopupHost::CloseAll(/*closeImmediately=*/true, /*clearOnClose=*/true);
    picture.Result();
}

// The own popups of a live event need that event. Without it, their templates still show most of the texts.
static Task<> PictureEventPopup(std::string path, Ref<Entity> parent, Screenshots screenshots) {
    bool isPopup = path.ends_with("Popup") || path.ends_with("Infogram");  // The folders also hold other files.
    // Those under "/popups/" were already shown through the popup host, in the pass before.
    if (!isPopup || path.find("/popups/") != std::string::npos) co_return;
    auto original = Assets::TryGet<ui::Popup>(path);
    if (!original) co_return;
    auto popup = Instantiate(original, parent);
    co_await DelayReal(1, screenshots->DestroyToken());  // The steps of an explanation appear one after the other.
    // The whole path goes into the name, which keeps popups of the same name in different events
    // apart.
    if (popup) co_await screenshots->TakeScreenshot(popup->Owner(), "UI/" + path);
    if (popup) Destroy(popup->Owner());
}

Task<> PopupLocalizationScreenshotContentProvider::PictureAll(std::string folder,
                                                              std::function<Task<>(std::string)> picture) {
    // The loop runs over a copy, as it is suspended at each popup and the listing might change
    // meanwhile.
    for (auto& path : std::vector(data::ContentListing::In(folder))) {
        // Only the last part of the path is compared, so "ShopPopup" matches
        // "ui/popups/ShopPopup".
        if (!Only.empty() && std::ranges::count(Only, path.substr(path.rfind('/') + 1)) == 0) continue;
        auto task = picture(path);
        co_await Settled(task);
        // Raising the error inside Guarded ties it to this popup's path and keeps it from ending
        // the whole run.
        if (task.Status() == TaskStatus::Failed) Guarded(path.c_str(), [&] { task.Result(); });
    }
}

Task<> PopupLocalizationScreenshotContentProvider::IterateLocalizationScreenshotContent(Screenshots screenshots) {
    // Animations are off while the host shows popups, so that no picture catches one halfway.
    PopupHost::Instance()->SetAnimatePopups(false);
    PopupHost::CloseAll();
    for (auto* folder : {"ui/popups", "events/*/popups"})
        co_await PictureAll(folder, [=](std::string path) { return PicturePopup(std::move(path), screenshots); });
    PopupHost::Instance()->SetAnimatePopups(true);
    m_eventPopups->SetActive(true);
    // The lambda only hands its captures on as parameters by value, so the coroutine it starts
    // does not depend on the lambda's life.
    co_await PictureAll("events", [=, parent = m_eventPopups](std::string path) {
        return PictureEventPopup(std::move(path), parent, screenshots);
    });
    m_eventPopups->SetActive(false);
}

COMPONENT(PopupLocalizationScreenshotContentProvider);

Task<> SingleStatePopupScreenshotContentProvider::CoIterateLocalizationScreenshotContent(Screenshots screenshots) {
    auto name = Owner()->Name();
    // A copy made from a template carries this suffix of 7 characters: "ShopPopup(Clone)" is saved
    // as "ShopPopup".
    if (auto copy = name.find("(Clone)"); copy != std::string::npos) name.erase(copy, 7);
    screenshots->DestroyCheats(Owner());
    co_await screenshots->TakeScreenshot(Owner(), "UI/" + InFolder(m_subDir) + name);
}

COMPONENT(SingleStatePopupScreenshotContentProvider);

// --- Other templates

void UILocalizationScreenshotContentProvider::SetActive(bool active) { Owner()->SetActive(active); }

Task<> UILocalizationScreenshotContentProvider::IterateLocalizationScreenshotContent(Screenshots screenshots) {
    for (auto& config : std::vector(m_configs)) {
        // The template's own name is used, as it has no "(Clone)" at its end.
        auto name = config.sceneTemplate->Name();
        auto object = Instantiate(config.sceneTemplate, Owner());
        for (auto& clip : object->FindAllInChildren<ClipPlayer>()) clip->Stop();
        if (auto view = object->Find<ui::UIView>(); view && !config.variants.empty()) {
            for (auto& variant : config.variants) {
                // The variants share one object, so a tag set by one variant keeps its content in
                // the next unless that sets it too.
                for (auto& [key, value] : variant.content) view->SetTagContent(key, value);
                // New texts change the sizes, so the layout is rebuilt after they are set and
                // before the picture.
                Layout::Rebuild(object);
                auto path = "UI/" + (config.subDir.empty() ? "" : InFolder(variant.subDir)) + name +
                            (variant.name.empty() ? "" : "/" + variant.name);
                co_await screenshots->TakeScreenshot(object, path);
            }
        } else if (auto own = object->FindInChildren<IPopupScreenshotContentProvider>()) {
            // The component names its pictures itself, so config.subDir plays no part here.
            co_await own->CoIterateLocalizationScreenshotContent(screenshots);
        } else {
            Layout::Rebuild(object);
            co_await screenshots->TakeScreenshot(object, "UI/" + InFolder(config.subDir) + name);
        }
        if (object) Destroy(object);
    }
}

COMPONENT(UILocalizationScreenshotContentProvider);

// --- All of them

Task<int> PictureScreens(std::string folder, std::vector<std::string> locales, std::vector<std::string> popups) {
    auto root = Instantiate(Assets::Get<Entity>("devtools/cheats/Screenshots"), nullptr, Scenes::Services());
    Scenes::Keep(root);
    auto screenshots = root->Find<LocalizationScreenshots>();
    // Providers are switched on only for their turn, so the search must include inactive ones.
    auto all = root->FindAllInChildren<ILocalizationScreenshotContentProvider>(Include::Inactive);
    // The limit reaches only the popup providers. Other templates are pictured even if popups are
    // named.
    for (auto& provider : root->FindAllInChildren<PopupLocalizationScreenshotContentProvider>(Include::Inactive))
        provider->Only = popups;
    auto usual = Localizer::Instance()->CurrentLocale();
    LocalizationScreenshots::IsRunning = true;
    for (auto& locale : locales) {
        // Language and target change together, before a provider shows anything. Otherwise
        // pictures would be filed under the wrong language.
        Localizer::Instance()->ForceCurrentLocale(locale);
        screenshots->SetTarget(folder, locale);
        for (auto& provider : all) {
            provider->SetActive(true);
            co_await provider->IterateLocalizationScreenshotContent(screenshots);
            provider->SetActive(false);
        }
    }
    LocalizationScreenshots::IsRunning = false;
    Localizer::Instance()->ForceCurrentLocale(usual);
    // The count must be read before the root is destroyed. It runs on across languages: 3 screens
    // in 2 languages give 6.
    int count = screenshots->Count();
    Destroy(root);
    co_return count;
}

}  // namespace game::devtools
