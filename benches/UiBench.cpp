/*
 * Times the layout of a list of 1,000 rows when its width changes, when one row is shown or hidden
 * and when nothing changes, and then the search for what lies under a finger. List builds the same
 * scene for each of them after a static reset. The last three run one layout before the clock
 * starts, so the first full layout is not in their figures.
 */
#include "Compare.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Pointer.h"

using namespace game;

namespace {

// Sets a component up from JSON text through its own Describe, and hands it back so that calls can
// be nested.
template <class C> Ref<C> Read(const Ref<C>& component, const char* settings) {
    const Json json = Json::Parse(settings);
    Fields f(json);
    component->Describe(f);
    return component;
}

// Each box has an Image. A row is four boxes with its own, so 1,000 rows make the 4,000 pictures
// of the hit test.
Ref<Entity> Box(const char* name, const Ref<Entity>& parent, Vec2 size) {
    auto e = Entity::Make(name, parent);
    e->Rect().SetSize(size);
    e->Add<Image>();
    return e;
}

// 1,000 players: each row a line of a portrait, a name that takes the room left, and a score.
Ref<Entity> List() {
    StaticReset::RunAll();
    Entity::Make("Camera")->Add<Camera>();
    auto canvas = Entity::Make("Canvas");
    canvas->Add<Canvas>();
    canvas->Add<Raycaster>();
    // The height can start at 0, since FitToContent takes it from the rows.
    auto list = Box("List", canvas, {900, 0});
    Read(list->Add<VerticalLayout>(), R"({"spacing": 10, "controlWidth": true, "expandWidth": true})");
    Read(list->Add<FitToContent>(), R"({"vertical": "Preferred"})");
    for (int i = 0; i < 1000; ++i) {
        auto row = Box("Row", list, {900, 120});
        Read(row->Add<HorizontalLayout>(), R"({"padding": [20, 0, 20, 0], "spacing": 10, "controlWidth": true})");
        Box("Portrait", row, {100, 100})->Add<LayoutElement>()->SetPreferred({100, 100});
        Box("Name", row, {100, 100})->Add<LayoutElement>()->SetFlexible({1, 0});
        Box("Score", row, {100, 100})->Add<LayoutElement>()->SetPreferred({200, 100});
    }
    return list;
}

void LayOutList(benchmark::State& s) {
    auto list = List();
    float width = 900;
    for (auto _ : s) {
        // The width swaps between two values: 1900 - 900 is 1000, and 1900 - 1000 is 900 again.
        // The height is handed back as it was.
        list->Rect().SetSize({width = 1900 - width, list->Rect().Size().y});  // Every row and cell changes.
        Layout::Update();
    }
}

const Compare s_layout("layout of a list of 1,000 rows", &LayOutList);

void AddRow(benchmark::State& s) {
    auto list = List();
    Layout::Update();
    bool shown = true;
    for (auto _ : s) {
        // Hidden in the first round, shown in the second. The 499 rows after it have to move each
        // time.
        list->Child(500)->SetActive(shown = !shown);
        Layout::Update();
    }
}

const Compare s_row("one row of 1,000 shown or hidden", &AddRow);

void Idle(benchmark::State& s) {
    auto list = List();
    Layout::Update();
    for (auto _ : s) Layout::Update();
}

const Compare s_idle("layout of 1,000 rows that did not change", &Idle);

void Hit(benchmark::State& s) {
    auto list = List();
    Layout::Update();
    for (auto _ : s) benchmark::DoNotOptimize(Pointers::HitsAt({270, 480}));
}

const Compare s_hit("what a finger touches among 4,000 pictures", &Hit);

}  // namespace
