/*
 * Counts the placed objects of a level document by element name and hands the counts to analytics
 * together with the number of screens. A fixed table ties each name to a template guid and a
 * criterion. Several rows can share a guid, and then the object's record in DestroyableDatas or
 * BoosterTNTDatas decides which row counts it. The same table answers which list has to hold such
 * a record, so a new row with a criterion changes both the summary and what is asked of documents.
 */
#include "core/level/format/LevelSummary.h"

#include "core/level/format/LevelData.h"
#include "engine/core/Game.h"

namespace game::level {

// What a level holds, for analytics. An element's template is registered under the guid that stands here.
enum Criterion { Any, OneHit, SeveralHits, Plain, Trapped, Chained };

// Rows may share a name, and their counts are then added up. They may also share a guid, and then
// their criteria split the objects of that template between them.
struct TemplateElement {
    std::string_view name, templateGuid;
    // A row without a criterion counts each placed object of its template and needs no record for
    // it.
    Criterion criterion = Any;
};

// It has no row in the table, so bubbles show up in the two matchable totals and not under a name
// of their own.
static constexpr std::string_view BUBBLE = "8ccbdccaafeddbb438f1f0aab28c6a5f";
// Rows with the same guid must have criteria that read the same list, because ListCountedFor looks
// at the first of them and takes it for the others.
static constexpr TemplateElement ELEMENTS[] = {
    {"rock", "0f6d556c4260df94bab61b139e00ce76", OneHit},
    {"rock_static", "b134cd9fba8e8145f07ce227569841b2", OneHit},
    {"multi_hp_rock", "0f6d556c4260df94bab61b139e00ce76", SeveralHits},
    {"multi_hp_rock_static", "b134cd9fba8e8145f07ce227569841b2", SeveralHits},
    {"glass", "31c0a3da47226aaa6e336522c4ca52f4", OneHit},
    {"glass_static", "915418a8e23816ab603b82c4a4f7f05d", OneHit},
    {"multi_hp_glass", "31c0a3da47226aaa6e336522c4ca52f4", SeveralHits},
    {"multi_hp_glass_static", "915418a8e23816ab603b82c4a4f7f05d", SeveralHits},
    {"pig_balloon", "9a385eb9a24be4107feee001617bce3a"},
    {"nightmare", "3bc80d8c0d0711654eaf5f29316def78"},
    {"jelly", "038a8f63c4bea91c04b2d014b5157e4e"},
    {"rescuable_egg", "e4e77622365c3894ab8d9effc4791cad"},
    {"pig_lock", "83e31de8e5e404343a90f561c24d09b8"},
    {"object_lock", "42a7407420de75b4e842a098c58c61b3"},
    {"key", "21d7a1ce1d7eae61b39f1a0950ecd28a"},
    {"paint_ball", "99187c77fe28cd90aee620d84f4cbb37"},
    {"glass_pane", "1599a543a1032a6a8c217e65afa2e2a0"},
    {"paint_spinner", "c72cbd822c98f4c8bb000c9a98c16125"},
    {"glass_matchable", "a1b454637964f7442ac7b5fce171188a"},
    {"glass_matchable_static", "f40385a3dbe786b4bbc428adf8c79db0"},
    {"bird_proof_wall", "1b2662b34a6f85586a43864a6a31757e"},
    {"bird_proof_chain", "324f38376bbf0d1e8d1a3dbb04f81a96"},
    {"rotating_platform", "ad1fc3f81d308208671a3d9f001179b2"},
    {"rotating_platform", "d199b6ae976756d97de27422d860879a"},
    {"rotating_platform", "31e54af602ef2182448e3df7bc5d1117"},
    {"rotating_platform", "bc92287e40b2e00cb3a03d0717909a87"},
    {"rotating_platform", "6b9a5a6720305b6fa609877e45c31dc3"},
    {"rotating_platform", "a71ccc583ead559ffcda0fb12b52b685"},
    {"tnt_block", "ff7e7936d7586f0aca4d56da75c011a9", Plain},
    {"tnt_block_static", "40afe572f0cd81dd47a4ec14a34e3192", Plain},
    {"tnt_block_in_ice", "ff7e7936d7586f0aca4d56da75c011a9", Trapped},
    {"tnt_block_static_in_ice", "40afe572f0cd81dd47a4ec14a34e3192", Trapped},
    {"tnt_block_in_chain", "ff7e7936d7586f0aca4d56da75c011a9", Chained},
    {"tnt_block_static_in_chain", "40afe572f0cd81dd47a4ec14a34e3192", Chained},
    {"pig_bell", "b0f04bc982534c8de4a702524d884d5d"},
    {"magic_jar", "4642bbf71ba73df423b0dfeba6f17fcd"},
    {"block_metal", "21eedb827d1e78bbdadeb26c57578a67"},
    {"block_metal", "c1802d0427b18083fccea0d329022e6f"},
    {"tough_cookie", "748b5667218c652397cdc736c516cc50"},
    {"tough_cookie_static", "822449e1592a338f6194a038894d601f"},
    {"object_dispenser", "a8b979dbf6362dccebb509cfd8e576f5"},
    {"popflower", "81c180cad725cbd99aec9cf844a211ef"},
    {"bird_in_bush", "141e5897c4c686145ae0c23f63d9379d"},
    {"bird_in_bush", "a4059a1d79739a74688cb028708b3b86"},
    {"bird_in_ice", "421feb93a22ea02f4b10b4e4de7da907"},
    {"bird_in_ice", "07ee268b5367da41d05b0142eed0be56"},
    {"breakable_ground", "f64526620e4cb1da757cff9f9e07da3c"},
    {"destructible_rope", "ac7a55026b3f7631cdc024d98d256597"},
    {"bird_proof_destructible_rope", "79d3db14ae10963686dda8f83bb26c5f"},
    {"fluff_pig", "a520f1c3d7b06e51ff0ac3f484021abf"},
    {"jumbo_bush", "18954facda032b1c7a23b564813dd07e"},
    {"jumbo_ice", "8a593bdb3e2c89d9a7fc095fb60de178"},
    {"jumbo_rock", "7c5443b6392bfa01d35dc8123502ea8b"},
    {"force_field", "6c96d57e0c6e55734e9b97fb1f7219ac"},
    {"wind_path", "e36e97da331edb9ec9072eca42511726"},
    {"water", "f90320716024ff33e5453f29e6aff555"},
    {"duck", "19e164d93580a7e04b03fd6c2d51115a"},
    {"sponge", "21c2e7108f9e4bd8d85bdc123f4028ea"},
    {"sponge", "d3f98a89892b88181f46a88fa4b79734"},
    {"waterfall", "07ec48a88229d66d93a9535cc33d5a05"},
    {"object_waterfall", "0a5a363832cfca7085f46096fe3db30b"},
    {"water_balloon", "0830a6dc68681cb2a3fd4d46bb97a487"},
    {"water_balloon", "42b43674403bbc9d38dc09da6627c633"},
    {"pufferfish", "0d5593817858294c7f02f055a4593b8b"},
    {"blast_gem", "e59b23b46736ad90547d89bac8d65821"},
    {"blast_gem_static", "af009155b717bd651b03eabd43256913"},
    {"planter", "37b7d74b111a383a4eba9b0794bdfbad", OneHit},
    {"planter_static", "92434b118fb727d88c748772898278db", OneHit},
    {"multi_hp_planter", "37b7d74b111a383a4eba9b0794bdfbad", SeveralHits},
    {"multi_hp_planter_static", "92434b118fb727d88c748772898278db", SeveralHits},
    {"honeycomb", "fe6dec5d2e323f1e1041cc87824e0f9d"},
    {"chocolate_bar", "dc1c5ab86a72d05dd5d68dad77feca30"},
    {"chocolate_bar_rock", "7b63adeb838444b5682c947abccfaa8d"},
    {"chocolate_bar_tnt", "ede0a44a71e1ac381247829a1d1f9361"},
    {"snow_globe", "350fda4d7bb15cbaffa77446b139e3d4"},
    {"bee_hive", "a2fd3235d83e685035de64e91c29c166"},
};

// It stops at the first row of that name, so it suits names with one row, such as pig_lock. For
// rotating_platform it would give one guid out of six.
static constexpr std::string_view GuidOf(std::string_view name) {
    for (auto& element : ELEMENTS)
        if (element.name == name) return element.templateGuid;
    return "";
}

// The first row with the guid is enough. The guid of tnt_block is found with Plain and gives
// boosterTNTDatas, which also holds for its Trapped and Chained rows.
std::string_view ListCountedFor(std::string_view templateGuid) {
    auto element = std::ranges::find(ELEMENTS, templateGuid, &TemplateElement::templateGuid);
    // An unknown guid and a row with Any get the same answer, since neither asks for a record.
    if (element == std::end(ELEMENTS) || element->criterion == Any) return "";
    return element->criterion == OneHit || element->criterion == SeveralHits ? "destroyableDatas" : "boosterTNTDatas";
}

// The pointers lead into the document's own lists, so a record must not outlive them or a change
// of their length.
struct ElementRecord {  // It holds what the document adds to a placed object, as far as that is counted.
    const DestroyableData* destroyable = nullptr;
    const BoosterTNTData* tnt = nullptr;

    std::string Name() const { return destroyable ? "DestroyableData" : tnt ? "BoosterTNTData" : "null"; }
};

// Decides whether an object belongs to a row. Any is settled before the record is looked at, so
// those objects may lack one. For the other criteria a missing record is logged and the object is
// not counted in that row.
static bool Meets(Criterion criterion, const ElementRecord& record) {
    if (criterion == Any) return true;
    if (criterion == OneHit || criterion == SeveralHits) {
        // Health 1 counts as rock and Health 3 as multi_hp_rock. With Health 0 the object meets
        // neither row.
        if (record.destroyable)
            return criterion == OneHit ? record.destroyable->Health == 1 : record.destroyable->Health > 1;
        LogError("Object " + record.Name() + " is not destroyable data or spawndefinition");
        return false;
    }
    if (!record.tnt) {
        LogError("Object " + record.Name() + " is not TNT");
        return false;
    }
    // Each state other than 1 and 2 counts as Plain, so a TNT record meets exactly one of the
    // three criteria.
    auto state = record.tnt->State == 1 ? Trapped : record.tnt->State == 2 ? Chained : Plain;
    return state == criterion;
}

// Returns the first record with the id, or null if there is none. The pointer leads into the given
// list and is no copy.
template <class T> static const T* FindRecord(const std::vector<T>& records, int instanceId) {
    auto found =
        std::find_if(records.begin(), records.end(), [&](auto& record) { return record.InstanceId == instanceId; });
    return found == records.end() ? nullptr : &*found;
}

OrderedMap<std::string, int> BaseLevelData::GetLevelObjectsSummary() const {
    OrderedMap<std::string, int> summary;
    auto add = [&](std::string_view name, int count) {
        // Adding up joins the rows of one name: 2 and 3 objects in the two block_metal rows give
        // 5. A count of 0 adds no entry, so a missing name means that the level has none.
        if (count != 0) summary[std::string(name)] += count;
    };
    auto placed = [&](std::initializer_list<std::string_view> guids) {
        return static_cast<int>(std::count_if(LevelObjectDatas.begin(), LevelObjectDatas.end(), [&](auto& object) {
            return std::find(guids.begin(), guids.end(), object.TemplateGuid) != guids.end();
        }));
    };
    // A set of ids, so that a bubble that is both magic and chained is taken off once.
    std::set<int> special;
    for (auto& bubble : MatchableDatas)
        if (bubble.IsMagic || bubble.IsChained) special.insert(bubble.InstanceId);

    add("total_matchables", placed({BUBBLE, GuidOf("glass_matchable"), GuidOf("glass_matchable_static")}));
    // With 10 bubbles, of which one is magic and another is both magic and chained, this gives 10
    // - 2 = 8.
    add("regular_matchables", placed({BUBBLE}) - static_cast<int>(special.size()));
    add("total_locks", placed({GuidOf("pig_lock"), GuidOf("object_lock")}));
    // An object is tested against each row with its guid. A rock without a record is therefore
    // logged twice, and a TNT block without one three times.
    for (auto& element : ELEMENTS) {
        int count = 0;
        for (auto& object : LevelObjectDatas) {
            if (object.TemplateGuid != element.templateGuid) continue;
            ElementRecord record{FindRecord(DestroyableDatas, object.InstanceId)};
            // The TNT list is asked after the destroyable one has given nothing, so at most one of
            // the two pointers is set.
            if (!record.destroyable) record.tnt = FindRecord(BoosterTNTDatas, object.InstanceId);
            if (Meets(element.criterion, record)) ++count;
        }
        add(element.name, count);
    }
    return summary;
}

contracts::Parameters LevelData::GetLevelDataAnalytics() {
    // There is one screen more than there are waypoints: 2 waypoints give 3 screens. Without
    // camera data the level has 1.
    auto screens = m_levelCameraData ? m_levelCameraData->Waypoints.size() + 1 : 1;
    return {{"screen_amount", std::to_string(screens)}, {"level_mechanics", ToJson(GetLevelObjectsSummary())}};
}

}  // namespace game::level
