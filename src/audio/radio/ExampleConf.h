// ExampleConf: the sample of a module for the lightweight Context.
//   RadioChannel<ExampleConf::OnFooBar>::Send({.Val = 3, .Str = "three"});
#pragma once
#include "audio/radio/Context.h"

namespace game::audio {

class ExampleConf : public Module {
public:
    struct OnBar {
        std::string Str;
        float Delay = 0;
        Ref<Entity> Obj;
    };

    struct OnFoo {
        std::string Str;
    };

    struct OnFooBar {
        int Val = 0;
        std::string Str;
    };

    struct OnWee {
        int Val = 0;
    };

    void Describe(Fields& f) override;
    void RadioInitialize() override;

    void RadioResetRuntime() override { m_temp = {}; }

    std::string Foo = "Bar";

private:
    struct Temp {  // Every load starts from these values.
        std::string cachedFoo = "Foo";
    };

    void HandleBar(const OnBar& signal);
    void HandleFooBar(const OnFooBar& signal);

    void HandleFoo(const OnFoo&) {}

    void HandleWee(const OnWee&) {}

    Temp m_temp;
};

}  // namespace game::audio
