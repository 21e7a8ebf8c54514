// The records that the level document adds to placed objects, and the components that take them. Each element makes its
// own known in its source file; the builder of levels never changes:
//   LEVEL_DATA_KIND(Chain, ChainData, ChainDatas, 4, 4, 5);
// The numbers are the places of the kind in the three passes of a build: connecting the records to their objects,
// applying them, and telling that all are applied. NOT_IN_PASS leaves one out.
#pragma once
#include <functional>

#include "core/level/format/LevelData.h"
#include "core/objects/LevelObject.h"

namespace game::level {

constexpr int NOT_IN_PASS = 0;

struct LevelDataKind {
    const char* behaviour;
    const char* record;
    int connect, records, loaded;
    void (*connectRecord)(objects::LevelObject& object);  // Gives the object's instance id to the component's record.
    // Applies every record of the list to its object. missing is told of records whose object lacks the component.
    void (*applyRecords)(const BaseLevelData& data, const OrderedMap<int, Ref<objects::LevelObject>>& objects,
                         const std::function<void(const LevelDataKind&, const objects::LevelObject&, int id)>& missing,
                         const LevelDataKind& kind);
    void (*tellLoaded)(objects::LevelObject& object, const Ref<TevikLevel>& level);
    void (*saveRecord)(const objects::LevelObject& object, BaseLevelData& data);  // Tools that write documents use it.

    static bool Register(const LevelDataKind& kind);
    enum class Pass { Connect, Records, Loaded };
    static std::vector<const LevelDataKind*> In(Pass pass);  // Returns them in their order.
};

template <class T, class TData, auto LIST> struct LevelDataKindOf {
    using Component = objects::IData<TData>;

    static void Connect(objects::LevelObject& object) {
        if (auto component = object.Owner()->template Find<Component>())
            component->Data().InstanceId = object.Data().InstanceId;
    }

    template <class F>
    static void Apply(const BaseLevelData& data, const OrderedMap<int, Ref<objects::LevelObject>>& objects,
                      const F& missing, const LevelDataKind& kind) {
        for (auto& record : data.*LIST) {
            auto* object = objects.Find(record.InstanceId);
            if (!object || !*object) continue;
            if (auto component = (*object)->Owner()->template Find<Component>())
                component->SetData(record);
            else
                missing(kind, **object, record.InstanceId);
        }
    }

    static void TellLoaded(objects::LevelObject& object, const Ref<TevikLevel>& level) {
        if (auto component = object.Owner()->template Find<Component>()) component->LevelDataLoaded(level);
    }

    static void Save(const objects::LevelObject& object, BaseLevelData& data) {
        auto component = object.Owner()->template Find<Component>();
        if (!component) return;
        auto record = component->Data();
        component->SaveTo(record);
        record.InstanceId = object.Data().InstanceId;
        (data.*LIST).push_back(record);
    }
};

#define LEVEL_DATA_KIND(Type, Record, List, connect, records, loaded)                                                \
    using LevelDataKindOf##Type = ::game::level::LevelDataKindOf<Type, Record, &::game::level::BaseLevelData::List>; \
    [[maybe_unused]] static const bool s_levelDataKind##Type = ::game::level::LevelDataKind::Register(               \
        {#Type, #Record, connect, records, loaded, &LevelDataKindOf##Type::Connect, &LevelDataKindOf##Type::Apply,   \
         &LevelDataKindOf##Type::TellLoaded, &LevelDataKindOf##Type::Save})

}  // namespace game::level
