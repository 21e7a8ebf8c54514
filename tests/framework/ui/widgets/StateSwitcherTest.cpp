#include "framework/ui/widgets/StateSwitcher.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/ui/Image.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::ui {
namespace {

class StateSwitcherTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        chest = Instantiate(Assets::Template("Chest", Json::Parse(R"({
            "CompositeStateSwitcher": { "stateChangers": [
                "#Chest.ImageColorStateComponentBase", "#Chest.EnableSceneObjectStateComponentBase", "#Chest.LocalizationStateComponentBase",
                "#Chest.OffsetRectTransformComponentStateComponentBase" ] },
            "ImageColorStateComponentBase": { "m_stateContainers": [ { "m_target": "#Icon", "m_states": [
                { "m_stateName": "Open", "m_stateData": { "Color": "#ff0000" } }, { "m_stateName": "Shut", "m_stateData": { "Color": "#00ff00" } },
                { "m_stateName": "Half", "m_stateData": { "Color": "#0000ff" } } ] } ] },
            "EnableSceneObjectStateComponentBase": { "m_stateContainers": [ { "m_target": "#Icon", "m_states": [
                { "m_stateName": "Shut", "m_stateData": {} }, { "m_stateName": "Open", "m_stateData": { "Enable": true } } ] } ] },
            "LocalizationStateComponentBase": { "m_stateContainers": [ { "m_target": "#Text", "m_states": [
                { "m_stateName": "Shut", "m_stateData": { "LocalizationKey": "GENERIC/no" } },
                { "m_stateName": "Open", "m_stateData": { "LocalizationKey": "GENERIC/yes" } } ] } ] },
            "OffsetRectTransformComponentStateComponentBase": { "m_stateContainers": [ { "m_target": "#Icon", "m_states": [
                { "m_stateName": "Shut", "m_stateData": { "RightTop": [ 10, 20 ] } }, { "m_stateName": "Open", "m_stateData": {} } ] } ] },
            "children": [ { "name": "Icon", "rect": { "to": "fill" }, "Image": {} }, { "name": "Text", "LocalizedRichText": {} } ] })")));
        looks = chest->Find<CompositeStateSwitcher>();
        icon = chest->FindChild("Icon");
    }

    Ref<Entity> chest, icon;
    Ref<CompositeStateSwitcher> looks;
};

TEST_F(StateSwitcherTest, OneNameChangesAllKindsOfProperties) {
    EXPECT_EQ(looks->States(), (std::vector<std::string>{"Open", "Shut", "Half"}));
    looks->ChangeState("Shut");
    EXPECT_EQ(icon->Find<Image>()->Tint(), Color(0, 1, 0, 1));
    EXPECT_FALSE(icon->IsActive());
    EXPECT_EQ(chest->FindInChildren<LocalizedRichText>()->Text(), "No");
    EXPECT_EQ(icon->Rect().OffsetMax(), Vec2(-10, -20));

    icon->SetActive(true);
    looks->ChangeState("Shut");
    EXPECT_TRUE(icon->IsActive()) << "it has that state already";
    looks->ChangeState("Open");
    EXPECT_EQ(chest->FindInChildren<LocalizedRichText>()->Text(), "Yes");
}

TEST_F(StateSwitcherTest, WhatAStateLacksIsToldAndTheRestChanges) {
    for (int times : {1, 2}) {  // Each call tries it again.
        looks->ChangeState("Half");
        EXPECT_EQ(icon->Find<Image>()->Tint(), Color(0, 0, 1, 1));
        auto errors = TakeErrors();
        EXPECT_EQ(errors.size(), 6u) << times;
        EXPECT_EQ(errors.at(0), "StateSwitcher has no state for name: Half gameobject Icon");
        EXPECT_EQ(errors.at(1),
                  "[CompositeStateSwitcher] No state 'Half' found in 'EnableSceneObjectStateComponentBase' on 'Chest'");
    }
}

}  // namespace
}  // namespace game::ui
