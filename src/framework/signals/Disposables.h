// Things that are undone together: subscriptions and other disposables that end with their owner.
//   m_subscriptions.Add(Signals::Connect<LevelCompleted>(this, &X::OnLevelCompleted));   ... m_subscriptions.Dispose();
// For the main thread, as every Ref.
#pragma once
#include "engine/core/Game.h"

namespace game::signals {

using SubscriptionToken = Token;  // Signals::Connect returns one.

class CompositeDisposable : public Object, public IDisposable {
public:
    CompositeDisposable() = default;
    explicit CompositeDisposable(std::vector<Ref<IDisposable>> disposables);

    void Add(const Ref<IDisposable>& item);  // If the collection is disposed, the item is disposed at once.
    Ref<IDisposable> Add(SubscriptionToken token);
    bool Remove(const Ref<IDisposable>& item);  // Disposes the item. Returns false if it is not here.
    void Clear();                               // Disposes the members. The collection stays open.
    void Dispose() override;
    bool Contains(const Ref<IDisposable>& item) const;

    int Count() const { return static_cast<int>(m_items.size()); }

    bool IsDisposed() const { return m_disposed; }

    std::vector<Ref<IDisposable>> Items() const { return m_items; }

private:
    std::vector<Ref<IDisposable>> m_items;
    bool m_disposed = false;
};

inline void AddTo(const Ref<IDisposable>& disposable, CompositeDisposable& all) { all.Add(disposable); }

inline void AddTo(SubscriptionToken token, CompositeDisposable& all) { all.Add(std::move(token)); }

}  // namespace game::signals
