// DervelAutomationAnnotation tells a test bot what a control is and how often to choose it.
#pragma once
#include "engine/scene/Component.h"

namespace game::economy {

class DervelAutomationAnnotation : public Component {
public:
    ENUM_MEMBER(Element, Default, Play, Level, NavigationPlay, BuyItem, Facebook, Support, Terms, Rate, Notification,
                CheatOpen, CheatClose)
    static constexpr int DEFAULT_WEIGHT = 100, MIN_WEIGHT = 0, MAX_WEIGHT = 99999;

    void Describe(Fields& f) override { f("ElementType", ElementType)("Weight", m_weight); }

    int Weight() const { return m_weight; }

    Element ElementType = Element::Default;

private:
    int m_weight = DEFAULT_WEIGHT;
};

}  // namespace game::economy
