// Lets tests and benches run kinds of live events that neither the content nor the backend knows.
#pragma once
#include "engine/net/Transport.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "events/hub/EventConfiguration.h"

namespace game::events {

// Finds the templates that a configuration names. A test overrides it to add a skin of its own.
struct EventTemplates : Resolver {
    AnyRef Resolve(Fields&, const Json& name, const RefType&) override {
        return Assets::Get<Entity>(std::string(name.AsText()));
    }
};

// Gives the game a configuration, which is written like an .event.json file.
template <class Templates = EventTemplates> Ref<EventConfiguration> AddConfiguration(const std::string& text) {
    auto config = New<EventConfiguration>();
    Json json = Json::Parse(text);
    Templates templates;
    Fields fields(json, &templates);
    config->Describe(fields);
    Scenes::Services()->Resolve<EventConfigurationProvider>()->SetConfiguration(config, "");
    return config;
}

// Edits every player state that the server sends from now on. While *isDown is true, all requests fail.
inline void EditPlayerStates(std::function<void(Json& state)> edit, const bool* isDown = nullptr) {
    Transport::SetFilter([=](HttpRequest request, CancelToken ct) {
        return game::Run([=](Async) -> Task<HttpAnswer> {
            if (isDown && *isDown) co_await NextFrame(ct);
            if (isDown && *isDown) co_return HttpAnswer();
            auto answer = co_await Transport::SendUnfiltered(request, ct);
            if (Json state = Json::Parse(answer.body); state["inventory"]) {
                edit(state);
                answer.body = state.Write();
            }
            co_return answer;
        });
    });
}

}  // namespace game::events
