#include "framework/ui/popups/UIView.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "engine/tween/Fade.h"

namespace game::ui {
namespace {

class UIViewTest : public GameTest {
protected:
    Ref<UIView> m_view = nullptr;

    void SetUp() override {
        GameTest::SetUp();
        m_view = Instantiate(Assets::Template("view", Json::Parse(R"({"UIView": {}, "children": [
            {"name": "A", "RichText": {}, "LabelTag": {"m_tag": "message"}},
            {"name": "B", "RichText": {}, "LabelTag": {"m_tag": "message"}},
            {"name": "Bar", "rect": {"size": [200, 20]}, "ProgressBarTag": {"m_tag": "progress"}},
            {"name": "Faint", "Image": {"color": "#ffffff80"}, "AlphaTag": {"m_tag": "alpha", "m_multiplyWithInitialValue": true}},
            {"name": "Badge", "VisibilityTag": {"m_tag": "empty", "m_isInverted": true}},
            {"name": "Late", "active": false, "RichText": {}, "LabelTag": {"m_tag": "message"}}
        ]})")))
                     ->Find<UIView>();
    }

    Ref<Entity> At(const char* name) { return m_view->OwnerPtr()->FindChild(name); }

    std::string Texts() {
        std::string all;
        for (auto name : {"A", "B", "Late"}) all += At(name)->Find<RichText>()->Text() + ",";
        return all;
    }
};

TEST_F(UIViewTest, EveryTagOfANameShowsItsValue) {
    m_view->SetContent({{"message", "Hi"}, {"progress", 0.25f}, {"alpha", 0.5f}, {"empty", true}, {"untagged", 7}});
    EXPECT_EQ(Texts(), "Hi,Hi,,");
    EXPECT_EQ(At("Bar")->Rect().Size(), Vec2(50, 20));
    EXPECT_NEAR(AlphaOf(*At("Faint")), 0.25f, 0.01f);
    EXPECT_FALSE(At("Badge")->IsActive());
    EXPECT_EQ(m_view->GetContent<int>("untagged"), 7);
    EXPECT_EQ(m_view->GetContentValue("missing", 5), 5);

    m_view->SetTagContent("progress", 1.5f);
    EXPECT_EQ(At("Bar")->Rect().Size().x, 200);
    m_view->AddContent("message", "kept");
    EXPECT_EQ(Texts(), "Hi,Hi,,");
    At("Late")->SetActive(true);
    m_view->ReloadTags();
    m_view->SetTagContent("message", nullptr);
    EXPECT_EQ(Texts(), "null,null,null,");
    EXPECT_THROW(m_view->SetTagContent("progress", "much"), Error);
}

TEST_F(UIViewTest, CarriesCallbacks) {
    int sum = 0;
    m_view->SetContent({{"done", [&] { ++sum; }}, {"add", Action<int>([&](int n) { sum += n; })}});
    m_view->RunCallback("done");
    m_view->RunCallback("add", 5);
    m_view->RunCallback("missing");
    EXPECT_EQ(sum, 6);
}

}  // namespace
}  // namespace game::ui
