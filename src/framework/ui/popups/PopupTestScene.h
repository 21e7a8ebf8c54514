// For developers: a scene that shows popups one by one for pictures of them, and a look over lists of templates.
#pragma once
#include "framework/ui/popups/Popup.h"

namespace game::ui {

class PopupTestScene : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    const Ref<PopupHost>& Host() const { return m_popupHost; }

    Ref<Entity> GetChildTransform(const std::string& name) const;  // Finds a direct child of its popup root.
    void ClearAllPopups();                                         // They close without animation.

private:
    Ref<PopupHost> m_popupHost;
    Ref<Entity> m_popupRoot;
    bool m_openDebugUiAtStart = true;
};

class PopupCollectionValidator {
public:
    // Logs empty entries, and classes that several templates serve: only the first of those would ever be shown.
    static void ValidatePopupCollection(const std::vector<Ref<Popup>>& popups);
};

}  // namespace game::ui
