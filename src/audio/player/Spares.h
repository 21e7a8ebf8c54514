// Spares<T>: records of finished posts that nobody refers to any more. Reusing them lets a post allocate nothing.
#pragma once
#include <vector>

#include "engine/core/Ref.h"

namespace game::audio {

// T::Clear must leave the record as a new one is.
template <class T> class Spares {
public:
    Ref<T> Take() {
        if (m_records.empty()) return New<T>();
        auto record = std::move(m_records.back());
        m_records.pop_back();
        return record;
    }

    // A record that someone else still refers to, even weakly, is left to them.
    void Offer(Ref<T> record) {
        if (!IsLastReference(record)) return;
        record->Clear();
        m_records.push_back(std::move(record));
    }

    static bool IsLastReference(const Ref<T>& record) {
        const Cell* cell = record.GetCell();
        return cell && cell->refs == 1 && cell->weaks == 0;
    }

private:
    std::vector<Ref<T>> m_records;
};

}  // namespace game::audio
