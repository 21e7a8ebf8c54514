// EventsCheatHelper reads the records from which developers make test events. A template is the record in the kind's
// schedule, found by the name of the file or of the configuration. A kind may add others as files in its folder
// "cheats", such as content/events/kite/cheats/event-kite-short.json.
#pragma once
#include "events/framework/LeaderboardEvent.h"

namespace game::events {

struct InventoryItem {  // The short form in which a template may name an item.
    std::string item;
    int amount = 0;

    void Describe(Fields& f) { f("item", item)("amount", amount); }
};

class EventsCheatHelper {
public:
    // Returns null if there is no such template. Its items are in the game's own form.
    static Json GetEventFileFromResources(const std::string& templateName);

    // Returns null, after one line in the log if the template cannot be read.
    template <class T> static Ref<T> GetEventFromTemplate(const std::string& templateName) {
        Ref<T> evt;
        Read(templateName, [&](const Json& record) { ReadJson(record, *(evt = New<T>())); });
        return evt;
    }

    static std::string GetEventName(const std::string& configName, const std::string& assetBundle);
    // An unknown name is left out, after one line in the log.
    static std::vector<records::InventoryItemStacked> ConvertToInventoryItemStacked(
        const std::vector<InventoryItem>& items);

private:
    static void Read(const std::string& templateName, const std::function<void(const Json&)>& read);
};

}  // namespace game::events
