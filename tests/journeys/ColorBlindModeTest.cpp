// The colour-blind mode, and whether the six colours can be told apart in a picture without colour.
#include "core/level/root/TevikLevel.h"
#include "core/objects/presentation/BallRenderer.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/render/Camera.h"
#include "engine/render/Drawing.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/ui/accessibility/AccessibilityViews.h"

namespace game {
namespace {

using Patch = std::vector<double>;  // The brightness of each pixel inside a bubble, from 0 to 255.

constexpr std::array COLORS = {"red", "green", "blue", "orange", "purple", "pink"};
constexpr int ANGLES = 8, RADIUS = 26;

class ColorBlindJourney : public Journey {
protected:
    // Draws each colour at several angles in front of the running level, and returns them in grey, by colour.
    std::vector<std::vector<Patch>> PhotographBubbles() {
        auto sheet = Entity::Make("Sheet", Level()->Owner());
        for (std::size_t color = 0; color < COLORS.size(); ++color)
            for (int angle = 0; angle < ANGLES; ++angle) {
                auto bubble = Entity::Make("Bubble", sheet);
                bubble->SetPositionAndAngle(
                    {0.5f * static_cast<float>(color) - 1.25f, 0.5f * static_cast<float>(angle) - 2},
                    45.0f * static_cast<float>(angle));
                auto renderer = bubble->Add<objects::BallRenderer>();
                renderer->SetSprite(Assets::Get<Sprite>(std::string("art/bubbles/") + COLORS[color]));
                renderer->SetOrder(1000);
            }
        auto picture = Drawing::Picture();
        std::vector<std::vector<Patch>> patches(COLORS.size());
        for (std::size_t i = 0; i < sheet->ChildCount(); ++i)
            patches[i / ANGLES].push_back(GreyAround(*picture, View::OnScreen(*sheet->Child(i)).min));
        DestroyNow(sheet);
        return patches;
    }

    static Patch GreyAround(const Texture& picture, Vec2 middle) {
        Patch patch;
        for (int y = -RADIUS; y <= RADIUS; ++y)
            for (int x = -RADIUS; x <= RADIUS; ++x) {
                if (x * x + y * y > RADIUS * RADIUS) continue;
                int row = picture.Height() - ToInt(middle.y + 0.5f) + y, column = ToInt(middle.x + 0.5f) + x;
                auto* pixel = &picture.Pixels()[static_cast<std::size_t>(4 * (row * picture.Width() + column))];
                patch.push_back(0.299 * pixel[0] + 0.587 * pixel[1] + 0.114 * pixel[2]);
            }
        return patch;
    }

    static double Difference(const Patch& a, const Patch& b) {
        double sum = 0;
        for (std::size_t i = 0; i < a.size(); ++i) sum += std::abs(a[i] - b[i]);
        return sum / static_cast<double>(a.size());
    }

    // However two bubbles of different colours have rolled, their pixels differ by at least so much on average.
    static void ExpectDistinct(const std::vector<std::vector<Patch>>& bubbles, double least) {
        for (std::size_t a = 0; a < COLORS.size(); ++a)
            for (std::size_t b = 0; b < a; ++b) {
                double closest = 255;
                for (auto& one : bubbles[a])
                    for (auto& other : bubbles[b]) closest = std::min(closest, Difference(one, other));
                EXPECT_GE(closest, least) << COLORS[a] << " and " << COLORS[b];
            }
    }
};

TEST_F(ColorBlindJourney, TheModeStartsWithTheNextLevelAndSurvivesARestart) {
    Begin({.level = 5});
    EnterLevel();
    PassTutorials();
    auto usual = PhotographBubbles();
    ExpectDistinct(usual, 20);

    Tap("Pause");
    for (bool isPending : {true, false, true}) {
        Tap("PausePopup/ColorBlindSwitch");
        Wait(0.5);
        EXPECT_EQ(Shows("Starts with the next level"), isPending);
    }
    PressBack();
    WaitForNoPopup();
    Wait(1);
    EXPECT_LT(Difference(PhotographBubbles()[0][0], usual[0][0]), 1) << "The running level keeps its look.";

    Kill();
    EnterLevel();
    PassTutorials();
    auto bold = PhotographBubbles();
    ExpectDistinct(bold, 40);
    for (auto& color : bold) EXPECT_LT(Difference(color[0], color[3]), 1) << "The signs stay upright.";
}

TEST_F(ColorBlindJourney, ThePopupAndTheButtonSwitchTheSameMode) {
    Begin({.level = 5});
    EnterLevel();
    PassTutorials();
    auto addButton = [&] {
        return Instantiate(Assets::Get<Entity>("ui/kit/ColorBlindnessButton"), Level()->CoreHUD());
    };
    EXPECT_FALSE(addButton()->IsActive());

    ui::PopupHost::Show<ui::AccessibilityPopup>();
    Tap("AccessibilityPopup/ColorBlindSwitch");
    Tap("AccessibilityPopup/Close");
    auto button = addButton();
    Tap(button->Name());
    EXPECT_TRUE(button->FindChild("Off")->IsActive());
    EXPECT_FALSE(Service<contracts::IAccessibilityManager>()->ColorBlindnessEnabled());
}

}  // namespace
}  // namespace game
