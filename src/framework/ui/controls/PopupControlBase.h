// Bases of popups with the lifetimes and the model of ControlBase.h.
#pragma once
#include "framework/ui/controls/ControlBase.h"
#include "framework/ui/popups/Popup.h"

namespace game::ui {

class PopupControlBase : public WithLifetimes<Popup> {};

template <class T> class PopupModelControlBase : public WithModel<PopupControlBase, T> {
protected:
    void OnModelUpdate(const Ref<T>&) override {}
};

}  // namespace game::ui
