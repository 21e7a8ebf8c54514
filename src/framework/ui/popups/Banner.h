// Banner: a view beside the popups that is shown again and again instead of being made anew.
#pragma once
#include "framework/ui/popups/UIView.h"

namespace game::ui {

class PopupHost;

class Banner : public UIView {
public:
    virtual void Init(const Ref<PopupHost>& host) { m_host = host; }

    virtual void Open() {}

    virtual void Close();

protected:
    Ref<PopupHost> m_host;
};

}  // namespace game::ui
