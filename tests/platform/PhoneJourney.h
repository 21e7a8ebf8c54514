// A journey on a device that has some of the phone's libraries. Give the fakes before the game begins.
#pragma once
#include "journeys/Journey.h"
#include "platform/PhoneFakes.h"
#include "platform/osprin/Script.h"

namespace game {

class PhoneJourney : public Journey {
public:
    static void InstallFakes(Container& c);

protected:
    ~PhoneJourney() override { s_fakes.clear(); }

    template <class T, class... Contracts> static Ref<T> Give() {
        auto fake = New<T>();
        s_fakes.push_back([fake](Container& c) { c.Instance<T, Contracts...>(fake); });
        return fake;
    }

    void BeginAtHome(int level = 3);

    static osprin::Script& Sdk() { return osprin::Script::Current(); }

    parameters::GameParameterData& Parameters() const;  // The next login replaces them.

    // Returns the analytics events of this name since the game began at home, each as the values of the keys.
    Lines Events(const std::string& name, const Lines& keys) const;

private:
    static inline std::vector<std::function<void(Container&)>> s_fakes;
    std::vector<std::pair<std::string, contracts::Parameters>> m_events;
};

}  // namespace game
