#include "framework/runtime/StartUp.h"

namespace game::runtime {

namespace {

struct Row {
    StartUp::Service (*resolve)(Container&);
    const char* file;
};

std::map<double, Row>& Rows() {
    static std::map<double, Row> rows;
    return rows;
}

}  // namespace

StartUp::StartUp(double row, Service (*resolve)(Container&), std::source_location place) {
    auto [taken, isNew] = Rows().insert({row, {resolve, place.file_name()}});
    if (!isNew)
        throw BindingError("Two services have the start-up row " + Json(row).Write() + ": one in " +
                           taken->second.file + ", and one in " + place.file_name());
}

std::vector<StartUp::Service> StartUp::List(Container& services) {
    std::vector<Service> list;
    for (auto& [row, service] : Rows()) list.push_back(service.resolve(services));
    return list;
}

}  // namespace game::runtime
