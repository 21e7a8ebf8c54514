/*
 * Times a new process from opening its window to the first frame, and the ordering of the 2,000
 * sprites before a camera. The two ordering figures differ in whether a sprite is replaced between
 * rounds. AddSprites builds the scene for all three.
 */
#include <sys/wait.h>
#include <unistd.h>

#include "Compare.h"
#include "engine/app/App.h"
#include "engine/render/Drawing.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

using namespace game;

namespace {

void AddSprites(int count) {
    static const char* const SPRITES[] = {"art/bubbles/red", "art/bubbles/blue", "art/bubbles/green"};
    Entity::Make("Camera")->Add<Camera>();
    Ref<Entity> group;
    for (int i = 0; i < count; ++i) {
        // A new group begins at every 50th sprite, but only odd sprites join it; even ones have no
        // parent.
        if (i % 50 == 0) (group = Entity::Make("Group"))->Add<FadeGroup>();
        auto r = Entity::Make("Sprite", i % 2 ? group : nullptr)->Add<SpriteRenderer>();
        r->SetSprite(Assets::Get<Sprite>(SPRITES[i % 3]));
        r->SetOrder(i % 5);
        // 17 and 29 share no factor, so a position comes back only after 493 sprites.
        r->Owner()->SetPosition({static_cast<float>(i % 17) * 0.2f - 1.6f, static_cast<float>(i % 29) * 0.2f - 2.8f});
    }
}

// In a process of its own each time, as a player starts the game.
void FirstFrame(benchmark::State& s) {
    for (auto _ : s) {
        pid_t child = fork();
        if (child == 0) {
            bool drawn = Guarded("first frame", [] {
                App app({.window = true});
                AddSprites(300);
                Frame::Run(0.01);
            });
            // Keeps the child from going on with the parent's benchmark loop, and skips the exit
            // handlers it inherited.
            _exit(drawn ? 0 : 1);
        }
        int status = 0;
        waitpid(child, &status, 0);
        // Not zero for an exit code of 1, nor for a child that a signal has ended.
        if (status) s.SkipWithError("the window did not open");
    }
}

const Compare s_firstFrame("window to first frame with 300 sprites", &FirstFrame);

void SortKept(benchmark::State& s) {
    StaticReset::RunAll();
    AddSprites(2000);
    auto camera = Camera::All().front();
    for (auto _ : s) benchmark::DoNotOptimize(Drawing::SeenBy(*camera));
}

const Compare s_sortKept("order of 2,000 sprites, nothing new", &SortKept);

void SortChanged(benchmark::State& s) {
    StaticReset::RunAll();
    AddSprites(2000);
    auto camera = Camera::All().front();
    for (auto _ : s) {
        // One sprite goes and one comes, so the count stays at 2,000 however many rounds are run.
        DestroyNow(Scenes::FindPath("Sprite"));
        Entity::Make("Sprite")->Add<SpriteRenderer>()->SetSize({1, 1});
        benchmark::DoNotOptimize(Drawing::SeenBy(*camera));
    }
}

const Compare s_sortChanged("order of 2,000 sprites, one of them new", &SortChanged);

}  // namespace
