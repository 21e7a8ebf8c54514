// A strategy starts one kind's test event on this device, at once and without the server. A kind has it in its folder
// "cheats", which is left out of the installed game. For most kinds this is all:
//   CHEAT_EVENT(AddCheatEventStrategyBase<ZodidozUvovoEvent>, Source::ZodidozUvovo);
// Another derives a class of its own, and overrides what differs.
#pragma once
#include "events/cheats/CheatTemplates.h"
#include "events/hub/EventConfiguration.h"
#include "shared/Forward.h"

namespace game::events {

class EventManager;

class IAddCheatEventStrategyBase {
public:
    using Source = records::InventoryItemBundleSourceType;
    using Configurations = std::vector<Ref<EventConfiguration>>;
    using Arguments = std::vector<std::string>;

    virtual ~IAddCheatEventStrategyBase() = default;
    virtual Source BundleSourceType() const = 0;
    virtual std::string Name() const = 0;  // Distinguishes the strategies that serve one source.
    // The bundle also names the template. Returns null, after a line in the log, if there is nothing to start.
    virtual Ref<Event> AddEvent(const Configurations& eventConfigs, const std::string& assetBundleName,
                                const Arguments& args) = 0;
};

class CheatEventStrategy : public Object, public IAddCheatEventStrategyBase {
public:
    Source BundleSourceType() const override { return m_source; }

    std::string Name() const override { return m_configuration.empty() ? ToString(m_source) : m_configuration; }

    Ref<Event> AddEvent(const Configurations& eventConfigs, const std::string& assetBundleName,
                        const Arguments& args) override;

    // The first configuration with this source is used, or the one of this name. Some kinds have theirs in a bundle,
    // which is loaded with the event.
    explicit CheatEventStrategy(Source source, std::string configuration = "", std::string bundle = "")
        : m_source(source), m_configuration(std::move(configuration)), m_bundle(std::move(bundle)) {}

protected:
    virtual Ref<Event> ReadTemplate(const std::string& templateName) = 0;

    virtual Ref<Event> MakeDefault() { return nullptr; }  // It replaces a template that is missing or cannot be read.

    virtual void Prepare(Event&, const Arguments&) {}  // Runs before the event has its id and its times.

    virtual void Adjust(Event&) {}  // Runs after that. The managers have not seen the event yet.

    void SetupEventBaseInfo(Event& evt, const std::string& configuration, const std::string& assetBundle);
    records::Player LocalPlayer();

    Inject<EventManager> m_eventManager;

private:
    std::string FindConfiguration(const Configurations& configurations) const;

    Source m_source;
    std::string m_configuration, m_bundle;
    Inject<IEventPlayerProfile> m_playerProfile;
};

template <class T> class AddCheatEventStrategyBase : public CheatEventStrategy {
public:
    using CheatEventStrategy::CheatEventStrategy;

protected:
    Ref<Event> ReadTemplate(const std::string& templateName) override {
        return EventsCheatHelper::GetEventFromTemplate<T>(templateName);
    }
};

class AddCollectionEventStrategyBase : public AddCheatEventStrategyBase<LevelCollectionEvent> {
public:
    explicit AddCollectionEventStrategyBase(Source source, records::EventType type = records::EventType::Level,
                                            std::string configuration = "")
        : AddCheatEventStrategyBase(source, std::move(configuration)), m_type(type) {}

protected:
    void Prepare(Event& evt, const Arguments&) override { evt.eventType = m_type; }

private:
    records::EventType m_type;
};

class AddEventStrategyFactoryCheats : public Object {
public:
    const std::vector<Ref<IAddCheatEventStrategyBase>>& Strategies();
    Ref<IAddCheatEventStrategyBase> Create(IAddCheatEventStrategyBase::Source source);  // The first that fits, or null.

private:
    Inject<Container> m_container;
    std::optional<std::vector<Ref<IAddCheatEventStrategyBase>>> m_strategies;
};

}  // namespace game::events

// The arguments after the class are those of its constructor. "Source" needs no prefix.
#define CHEAT_EVENT(Strategy, ...)                                                      \
    INSTALLER("App", [](::game::Container& c) {                                         \
        using Source [[maybe_unused]] = ::game::records::InventoryItemBundleSourceType; \
        c.SingleFrom<Strategy, ::game::events::IAddCheatEventStrategyBase>(             \
            [](::game::Container&) { return ::game::New<Strategy>(__VA_ARGS__); });     \
    })
