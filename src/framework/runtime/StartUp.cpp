#include "framework/runtime/StartUp.h"

namespace game::runtime {

static std::multimap<double, StartUp::Service (*)(Container&)>& Rows() {
    static std::multimap<double, StartUp::Service (*)(Container&)> rows;
    return rows;
}

StartUp::StartUp(double row, Service (*resolve)(Container&)) { Rows().insert({row, resolve}); }

std::vector<StartUp::Service> StartUp::List(Container& services) {
    std::vector<Service> list;
    for (auto& [row, resolve] : Rows()) {
        if (Rows().count(row) > 1) throw BindingError("two services have the start-up row " + Json(row).Write());
        list.push_back(resolve(services));
    }
    return list;
}

}  // namespace game::runtime
