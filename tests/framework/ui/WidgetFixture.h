// A canvas with a finger, and widgets made from short templates or from the kit.
#pragma once
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiFixture.h"

namespace game::ui {

class WidgetTest : public UiTest {
protected:
    // Makes an object on the canvas, and returns the first T on it or below it.
    template <class T> Ref<T> Make(const std::string& json) {
        auto original = Assets::Template("test/Widget" + std::to_string(++m_made), Json::Parse(json));
        root = Instantiate(original, canvas->Owner());
        return root->FindInChildren<T>(Include::Inactive);
    }

    template <class T> Ref<T> FromKit(const std::string& name) { return Make<T>(R"({"use": "ui/kit/)" + name + "\"}"); }

    template <class T> Ref<T> Part(const std::string& name) { return root->FindDeep(name)->Find<T>(); }

    bool IsShown(const std::string& name) { return root->FindDeep(name)->IsActive(); }

    // Joins the texts of all labels that are showing.
    std::string ShownText() {
        std::string all;
        for (auto& label : root->FindAllInChildren<RichText>()) all += label->Text();
        return all;
    }

    static void RunSeconds(double seconds) { RunFrames(static_cast<int>(std::lround(seconds / 0.02))); }

    void Drag(Vec2 from, Vec2 to, int steps = 10) {
        Press(from);
        for (int i = 1; i <= steps; ++i) Move(Lerp(from, to, static_cast<float>(i) / static_cast<float>(steps)));
        Release();
    }

    Ref<Entity> root;

private:
    int m_made = 0;
};

}  // namespace game::ui
