// The dot on a button or tab that shows that something is waiting. Its template is ui/kit/NotificationDot.
#pragma once
#include "framework/ui/controls/ControlBase.h"

namespace game::ui {

struct NotificationBadgeModel {
    explicit NotificationBadgeModel(int count) : Count(count) {}

    int Count;
};

class NotificationBadgeControl : public ModelControlBase<NotificationBadgeModel> {
public:
    void Describe(Fields& f) override;
    void SetNotificationIconVisibility(bool shouldShow);

protected:
    void OnModelUpdate(const Ref<NotificationBadgeModel>& model) override;

private:
    Ref<Entity> m_notificationIcon;
};

}  // namespace game::ui
