#include "engine/text/Font.h"
#include "framework/ui/WidgetFixture.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/localisation/RichTextHeaderInOutFx.h"
#include "framework/ui/localisation/SystemFont.h"

namespace game::ui {

namespace {

using TextComponentsTest = WidgetTest;
using Order = RichTextHeaderInOutFx::animType;

TEST_F(TextComponentsTest, APlainLabelKeepsItsKeyBeforeItAwakesAndInCopies) {
    auto label = Make<LocalizedText>(R"({"active": false, "LocalizedText": {"text": "GENERIC/no"}})");
    LocalizedText::Localize(root, /*recursively=*/true);
    EXPECT_EQ(label->Text(), "No");
    label->SetText("GENERIC/yes");
    root->SetActive(true);
    EXPECT_EQ(label->Text(), "Yes");
    EXPECT_EQ(Instantiate(label)->Text(), "Yes");
}

TEST_F(TextComponentsTest, AFallbackLabelReturnsToItsAuthoredFont) {
    auto label = Make<FallbackFontText>(R"({"active": false, "FallbackFontText": {"font": "fonts/Main"}})");
    auto authored = label->Font();
    label->SetText("Иван");
    EXPECT_NE(label->Font(), authored);
    root->SetActive(true);
    for (auto& text : {Instantiate(label), label}) {
        text->SetText("Ivan");
        EXPECT_EQ(text->Font(), authored);
    }
}

TEST_F(TextComponentsTest, TheLettersOfAHeaderStartInTheChosenOrder) {
    auto fx = FromKit<RichTextHeaderInOutFx>("BouncingTitle");
    const std::pair<Order, std::vector<float>> cases[] = {
        {Order::Edges, {0, 2, 4, 3, 1}}, {Order::Center, {4, 2, 0, 1, 3}}, {Order::Right, {4, 3, 2, 1, 0}}};
    for (auto& [order, ranks] : cases)
        for (int i = 0; float rank : ranks)
            EXPECT_NEAR(fx->AnimT(0.5f, 0.6f, i++, 5, order), (0.5 - rank / 10) / 0.6, 1e-5);
    EXPECT_EQ(fx->AnimT(1, 0.7f, 0, 1, Order::Left), 1);
}

TEST_F(TextComponentsTest, AClipBringsAHeaderOntoItsArcAlsoAfterItsTextChanges) {
    auto label = FromKit<RichText>("BouncingTitle");
    auto corner = [&](std::size_t i) { return label->Vertices()[label->Characters()[i].firstVertex]; };
    label->SetText("HHHHHHHHH");
    RunSeconds(0.2);
    EXPECT_EQ(corner(0).color >> 24, 255u);
    EXPECT_EQ(corner(8).color >> 24, 0u);
    RunSeconds(1.2);
    label->SetText("HHHHHHHHHHH");
    RunFrames(1);
    EXPECT_GE(corner(10).color >> 24, 254u);
    EXPECT_LT(corner(0).at.y, corner(5).at.y - 50);
}

}  // namespace
}  // namespace game::ui
