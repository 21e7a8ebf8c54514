#include "framework/signals/Disposables.h"

namespace game::signals {
namespace {
class Subscription : public Object, public IDisposable {
public:
    explicit Subscription(SubscriptionToken token) : m_token(std::move(token)) {}

    void Dispose() override { m_token.Dispose(); }

private:
    SubscriptionToken m_token;
};

void Require(const Ref<IDisposable>& item) {
    if (!item) throw ArgumentError("item is null");
}
}  // namespace

CompositeDisposable::CompositeDisposable(std::vector<Ref<IDisposable>> disposables) : m_items(std::move(disposables)) {}

void CompositeDisposable::Add(const Ref<IDisposable>& item) {
    Require(item);
    if (m_disposed)
        item->Dispose();
    else
        m_items.push_back(item);
}

Ref<IDisposable> CompositeDisposable::Add(SubscriptionToken token) {
    Ref<IDisposable> item = New<Subscription>(std::move(token));
    Add(item);
    return item;
}

bool CompositeDisposable::Remove(const Ref<IDisposable>& item) {
    Require(item);
    auto it = std::find(m_items.begin(), m_items.end(), item);
    if (it == m_items.end()) return false;
    auto found = *it;
    m_items.erase(it);
    found->Dispose();
    return true;
}

void CompositeDisposable::Clear() {
    for (auto& item : std::exchange(m_items, {})) item->Dispose();  // One of them may add to the collection.
}

void CompositeDisposable::Dispose() {
    m_disposed = true;
    Clear();
}

bool CompositeDisposable::Contains(const Ref<IDisposable>& item) const {
    Require(item);
    return std::find(m_items.begin(), m_items.end(), item) != m_items.end();
}

}  // namespace game::signals
