#include "framework/ui/widgets/UIUtils.h"

#include "engine/core/Game.h"
#include "engine/ui/Image.h"

namespace game::ui {

static Color TintOf(const Ref<Image>& image) { return image ? image->Tint() : Color(); }

static Routine FadeTint(std::string caller, Ref<Image> image, Color from, Color to, float duration, Action<> callback) {
    if (!image) {
        LogError(caller + " called with a null Image.");
    } else {
        for (float timer = 0; image && timer < duration; timer += Time::Delta()) {
            image->SetTint(Lerp(from, to, timer / duration));
            co_await Frames();
        }
        if (image)
            image->SetTint(to);
        else
            LogError(caller + ": Image was destroyed while fading.");
    }
    if (callback) callback();
}

void UIUtils::MarkParentLayoutForRebuild(const Ref<Entity>& object) {
    auto parent = object ? object->Parent() : nullptr;
    if (parent && parent->HasRect()) Layout::Mark(parent);
}

Routine UIUtils::Fade(Ref<Image> image, float to, float duration, Action<> callback) {
    co_await Fade(image, TintOf(image).a, to, duration, callback);
}

Routine UIUtils::Fade(Ref<Image> image, float from, float to, float duration, Action<> callback) {
    Color color = TintOf(image);
    co_await FadeTint("UIUtils.Fade", image, color.WithAlpha(from), color.WithAlpha(to), duration, callback);
}

Routine UIUtils::ColorFade(Ref<Image> image, Color to, float duration, Action<> callback) {
    co_await FadeTint("UIUtils.ColorFade", image, TintOf(image), to, duration, callback);
}

}  // namespace game::ui
