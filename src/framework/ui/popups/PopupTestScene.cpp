/*
 * Serves two developer tools: one finds or destroys the popups under a root object, the other
 * groups a list of popup templates by class and logs the empty entries and the classes with
 * several template names.
 */
#include "framework/ui/popups/PopupTestScene.h"

#include "engine/core/Game.h"
#include "framework/runtime/TransformExtensions.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::ui {

void PopupTestScene::Describe(Fields& f) {
    f("m_popupHost", m_popupHost)("m_popupRoot", m_popupRoot)("m_openDebugUiAtStart", m_openDebugUiAtStart);
}

Ref<Entity> PopupTestScene::GetChildTransform(const std::string& name) const {
    for (auto& child : m_popupRoot->Children())
        if (child->Name() == name) return child;
    return nullptr;
}

void PopupTestScene::ClearAllPopups() { runtime::TransformExtensions::DestroyChildrenImmediate(m_popupRoot); }

COMPONENT(PopupTestScene);

void PopupCollectionValidator::ValidatePopupCollection(const std::vector<Ref<Popup>>& popups) {
    std::map<std::string, std::set<std::string>> templates;  // The keys are classes.
    for (std::size_t i = 0; i < popups.size(); ++i)
        if (popups[i])
            templates[popups[i]->Class().Name()].insert(popups[i]->OwnerPtr()->Name());
        else
            LogError("Popup template " + std::to_string(i) + " is empty");
    std::string doubled;
    // Templates ShopA and ShopB of a class Shop give the line "Shop: ShopA ShopB", while a class
    // with one name adds nothing. Map and sets are sorted, so the order of the list does not
    // change the message.
    for (auto& [type, names] : templates) {
        if (names.size() < 2) continue;
        doubled += "\n" + type + ":";
        for (auto& name : names) doubled += " " + name;
    }
    if (!doubled.empty()) LogError("Remove the duplicates of these popups:" + doubled);
}

}  // namespace game::ui
