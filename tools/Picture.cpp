// tools/picture: draws anything of content/ into a PNG. The script of that name says how to use it.
#include <cstdio>
#include <fstream>

#include "app/root/Application.h"
#include "engine/app/App.h"
#include "engine/app/CommandLine.h"
#include "engine/core/Game.h"
#include "engine/files/ScratchFolder.h"
#include "engine/render/Camera.h"
#include "engine/render/ImageFile.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/text/Font.h"
#include "engine/text/Language.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/localisation/Localizer.h"

using namespace game;

namespace {

// The command line overwrites these defaults. An empty language keeps that of the machine, and an
// empty out is replaced by a name made from the object's.
struct Options {
    std::string name, language, out;
    std::pair<int, int> size{540, 960};
    double after = 0.5;  // Most things grow to their size at first.
};

constexpr Vec2 DESIGN{1080, 1920};  // In pixels of the UI.
constexpr float LARGEST = 0.8f;     // A piece of the world fills this part of the picture.

// The world is shown as in the game, or nearer when the object is small.
void Frame(const Ref<Entity>& object, Camera& camera) {
    std::optional<Area> all;
    for (auto& r : object->FindAllInChildren<Renderer>()) all = all ? all->Joined(r->Bounds()) : r->Bounds();
    // With nothing to draw, or a size of zero, there is nothing to fit and the camera stays as it
    // is.
    if (!all || !(all->Size().Length() > 0)) return;
    Vec2 size = all->Size();
    // The width is turned into the height that it needs at this aspect, and the larger one counts.
    // For an object of 2 by 1 units in 540 by 960 pixels that is 2 / 0.5625 = 3.56, half of it is
    // 1.78, and divided by 0.8 it gives 2.22.
    float half = std::max(size.y, size.x / Screen::Aspect()) / 2 / LARGEST;
    // The camera only moves nearer. A larger object keeps the view of the game and may be cut off.
    if (half >= camera.HalfHeight()) return;
    camera.SetHalfHeight(half);
    // The least width that Show set would otherwise keep the camera from coming nearer.
    camera.SetLeastWidth(0);
    camera.OwnerPtr()->SetPosition(all->Center());
}

// The name is tried as a sprite first, then taken as a template. A template without a rect belongs
// to the world and is framed by the camera; one with a rect is UI and needs a Canvas as its parent
// to be laid out.
void Show(const Options& o) {
    auto camera = Entity::Make("Camera")->Add<Camera>();
    camera->SetHalfHeight(DESIGN.y / PIXELS_PER_UNIT / 2);
    camera->SetLeastWidth(DESIGN.x / PIXELS_PER_UNIT);
    camera->SetBackground(Color::FromHex(0x8fb4d0));
    if (auto sprite = Assets::TryGet<Sprite>(o.name)) {
        auto shown = Entity::Make(o.name)->Add<SpriteRenderer>();
        shown->SetSprite(sprite);
        Frame(shown->Owner(), *camera);
        return;
    }
    auto original = Assets::Get<Entity>(o.name);
    if (!original->HasRect()) {
        auto object = Instantiate(original);
        // A template may be stored as inactive and would then not be drawn.
        object->SetActive(true);
        Frame(object, *camera);
        return;
    }
    auto canvas = Entity::Make("Canvas")->Add<Canvas>();
    Instantiate(original, canvas->Owner())->SetActive(true);
}

}  // namespace

int main(int argc, char** argv) {
    Options options;
    CommandLine line("tools/picture", "Draws a template, scene or sprite of content/ into a PNG.");
    line.Add("name", &options.name, "Such as ui/popups/ExitLevelPopup.", {.isRequired = true});
    line.Add("--size", &options.size, "The picture in pixels.", {.check = CommandLine::Within(1, 8000)});
    line.Add("--language", &options.language, "Such as de. The default is that of this machine.");
    line.Add("--after", &options.after, "The seconds that pass before.");
    line.Add("--out", &options.out, "The file. The default is the name's last part, in this folder.");
    // A value means that the program should end here with this exit code.
    if (auto end = line.Read(argc, argv)) return *end;
    try {
        // A path as it stands on the disk works too: content/ui/kit/GreenButton.json becomes
        // ui/kit/GreenButton.
        if (options.name.starts_with("content/")) options.name.erase(0, 8);
        if (options.name.ends_with(".json")) options.name.resize(options.name.size() - 5);
        // ui/popups/ExitLevelPopup gives ExitLevelPopup.png. Without a slash rfind returns npos,
        // and npos + 1 is 0, so the whole name is used.
        if (options.out.empty()) options.out = options.name.substr(options.name.rfind('/') + 1) + ".png";
        ScratchFolder scratch;
        App app({.size = {static_cast<float>(options.size.first), static_cast<float>(options.size.second)}});
        root::Application game;
        Scenes::Services()->AllowMissing();  // A piece of a level is shown without the level.
        // The language is set before anything is loaded, so that texts appear in it from the
        // start. If several locales fit, the last one stays.
        if (!options.language.empty()) {
            Font::SetLanguage(options.language);
            auto texts = ui::Localizer::Instance();
            for (auto& locale : texts->Locales())
                if (LanguageFit(options.language, locale)) texts->ForceCurrentLocale(locale);
        }
        // A scene may be named without its folder. If a scene and a template share a name, the
        // scene is drawn.
        if (!Content::Find("scenes/" + options.name + ".json").empty()) options.name = "scenes/" + options.name;
        if (options.name.starts_with("scenes/"))
            Scenes::Load(options.name.substr(7));
        else
            Show(options);
        // Lets the game run for the given seconds, so that opening animations are over when the
        // picture is taken.
        app.Run(options.after);
        std::ofstream file(options.out, std::ios::binary);
        file << WritePng(*app.Picture());
        // A file that could not be opened and a write that failed both leave the stream in a
        // failed state, so one check after the flush covers them.
        if (!file.flush()) throw Error(options.out + " cannot be written");
        std::printf("%s\n", options.out.c_str());
        return 0;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "tools/picture: %s\n", e.what());
        return 1;
    }
}
