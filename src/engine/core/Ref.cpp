#include "engine/core/Ref.h"

#include <vector>

#include "engine/core/Log.h"

#if defined(__has_feature)
#if __has_feature(address_sanitizer)
#include <malloc.h>
#include <sanitizer/asan_interface.h>
// A destructed object whose cell is still referred to: the sanitizer reports every use through a raw pointer.
#define POISON(cell) ASAN_POISON_MEMORY_REGION((cell) + 1, malloc_usable_size(cell) - sizeof(Cell))
#define UNPOISON(cell) ASAN_UNPOISON_MEMORY_REGION((cell) + 1, malloc_usable_size(cell) - sizeof(Cell))
#endif
#endif
#ifndef POISON
#define POISON(cell) (void)0
#define UNPOISON(cell) (void)0
#endif

namespace game {
static std::vector<Cell*> s_graveyard;

Cell* Cell::Allocate(std::size_t size, void (*destruct)(void*)) {
    static_assert(sizeof(Cell) % 16 == 0);
    void* block = ::operator new(sizeof(Cell) + size);
    Cell* c = ::new (block) Cell;
    c->inFront = true;
    c->destruct = destruct;
    c->object = static_cast<char*>(block) + sizeof(Cell);
    return c;
}

void Cell::FreeIfUnused() {
    if (state != Gone || refs || weaks || pins) return;
    if (!inFront) {
        delete this;
        return;
    }
    UNPOISON(this);
    ::operator delete(this);
}

void Cell::LastRef() {
    if (state != Gone && !owned && inFront && !refs && !pins) {
        Destruct();
        return;
    }
    FreeIfUnused();
}

void Cell::Destruct() {
    ++weaks;  // This keeps the cell while members release their references.
    state = Gone;
    destruct(object);
    if (inFront) POISON(this);
    --weaks;
    FreeIfUnused();
}

Cell* Object::MakeCell() const {  // If New did not make the object, references to it end with it.
    m_cell = new Cell;
    m_cell->object = const_cast<Object*>(this);
    return m_cell;
}

Object::~Object() {
    if (!m_cell || m_cell->inFront) return;
    m_cell->state = Cell::Gone;
    m_cell->FreeIfUnused();
}

void ThrowNull(const std::type_info& type, const Cell* cell) {
    throw NullReferenceError(TypeName(type) + (cell ? " was used after it was destroyed" : " is null"));
}

void SetOwned(Cell* c) { c->owned = true; }

void MarkDestroyed(Cell* c) {
    if (c->state != Cell::Alive) return;
    c->state = Cell::Destroyed;
    c->owned = true;  // At the latest, the sweep releases it.
    s_graveyard.push_back(c);
}

bool SweepDestroyed() {
    std::vector<Cell*> dead;
    dead.swap(s_graveyard);
    bool swept = false;
    for (Cell* c : dead) {
        if (c->pins) {  // An async member still runs.
            s_graveyard.push_back(c);
            continue;
        }
        c->Destruct();
        swept = true;
    }
    return swept;
}

}  // namespace game
