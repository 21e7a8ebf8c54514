// Pictures of the game's screens in each language, for those who check the texts. Providers show their screens one by
// one, and hand each to LocalizationScreenshots. The command tools/screens runs them all.
#pragma once
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/popups/UIView.h"

namespace game::devtools {

class LocalizationScreenshots;

class IJPEGEncoding {
public:
    virtual ~IJPEGEncoding() = default;
    // Both replace an existing file, and throw if it cannot be written.
    virtual void SaveScreenshot(const std::string& path) = 0;
    virtual void Save(const Texture& texture, const std::string& path) = 0;
};

class JPEGEncodingEngine : public IJPEGEncoding {
public:
    explicit JPEGEncodingEngine(int quality) : m_quality(quality) {}

    void SaveScreenshot(const std::string& path) override;
    void Save(const Texture& texture, const std::string& path) override;

private:
    int m_quality;  // 1 to 100.
};

class ILocalizationScreenshotContentProvider {
public:
    virtual ~ILocalizationScreenshotContentProvider() = default;
    virtual void SetActive(bool active) = 0;
    virtual Task<> IterateLocalizationScreenshotContent(Ref<LocalizationScreenshots> screenshots) = 0;
};

class IPopupScreenshotContentProvider {  // A popup with several looks has a component that shows them.
public:
    virtual ~IPopupScreenshotContentProvider() = default;

    virtual data::Values DefaultLocalizationScreenshotContent() { return {}; }

    virtual Task<> CoIterateLocalizationScreenshotContent(Ref<LocalizationScreenshots> screenshots) = 0;
};

// Names one text on one screen, whatever the language.
struct LocalizedElementMarker {
    std::string key, uniquenessHash;

    static std::string BuildUniquenessHash(const std::string& key, const std::string& actualContent,
                                           const Entity& object);

    void Describe(Fields& f) { f("key", key)("uniquenessHash", uniquenessHash); }
};

struct LocalizedScreen {  // Saved with each picture, so that translators know which texts it shows.
    std::string name;
    std::vector<LocalizedElementMarker> elements;

    static LocalizedScreen Of(std::string name, const Entity& object);

    void Describe(Fields& f) { f("name", name)("elements", elements); }
};

class LocalizationScreenshots : public runtime::SceneBehaviour {
public:
    static inline bool IsRunning = false;

    void Describe(Fields& f) override { f("m_locale", m_locale); }

    void SetTarget(std::string folder, std::string locale);
    // The file is named after the screen and the language.
    Task<> TakeScreenshot(Ref<Entity> object, std::string screenshotName);
    virtual void DestroyCheats(const Ref<Entity>& root);  // Removes the developers' controls before a picture.

    int Count() const { return m_count; }

private:
    std::string m_folder, m_locale;
    int m_count = 0;
};

// Shows every popup of the game.
class PopupLocalizationScreenshotContentProvider : public runtime::SceneBehaviour,
                                                   public ILocalizationScreenshotContentProvider {
public:
    void Describe(Fields& f) override { f("m_eventPopups", m_eventPopups); }

    void SetActive(bool active) override;
    Task<> IterateLocalizationScreenshotContent(Ref<LocalizationScreenshots> screenshots) override;

    std::vector<std::string> Only;  // The names of the popups. Without any, all are shown.

private:
    Task<> PictureAll(std::string folder, std::function<Task<>(std::string)> picture);

    Ref<Entity> m_eventPopups;  // It hides the home screen behind them.
};

// A popup that looks the same each time may name a folder for its picture.
class SingleStatePopupScreenshotContentProvider : public runtime::SceneBehaviour,
                                                  public IPopupScreenshotContentProvider {
public:
    void Describe(Fields& f) override { f("m_subDir", m_subDir); }

    Task<> CoIterateLocalizationScreenshotContent(Ref<LocalizationScreenshots> screenshots) override;

private:
    std::string m_subDir;
};

// Shows templates that are no popups, filled with sample content. They are listed in devtools/cheats/Screenshots.
class UILocalizationScreenshotContentProvider : public runtime::SceneBehaviour,
                                                public ILocalizationScreenshotContentProvider {
public:
    struct Content {
        std::string key, value;  // A tag of the view, and what it shows.

        void Describe(Fields& f) { f("key", key)("value", value); }
    };

    struct Variant {
        std::string name, subDir;
        std::vector<Content> content;

        void Describe(Fields& f) { f("name", name)("subDir", subDir)("content", content); }
    };

    struct Config {
        Ref<Entity> sceneTemplate;
        std::string subDir;
        std::vector<Variant> variants;

        void Describe(Fields& f) { f("template", sceneTemplate)("subDir", subDir)("variants", variants); }
    };

    void Describe(Fields& f) override { f("m_configs", m_configs); }

    void SetActive(bool active) override;
    Task<> IterateLocalizationScreenshotContent(Ref<LocalizationScreenshots> screenshots) override;

private:
    std::vector<Config> m_configs;
};

// Pictures all screens in these languages, such as "de-DE". The popups may be limited to some.
Task<int> PictureScreens(std::string folder, std::vector<std::string> locales, std::vector<std::string> popups = {});

}  // namespace game::devtools
