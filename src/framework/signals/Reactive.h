// Events and values that an object publishes to those who hold a reference to it. The owner keeps the event private and
// hands out AsObservable(), so that others can subscribe and await but not raise.
//   ReactiveActionProperty<int> m_coins;   m_coins.Subscribe(this, &X::OnCoins);   m_coins.SetValue(5);
//   co_await m_onBack.AsObservable()->AsTask(ct);
#pragma once
#include "framework/signals/Disposables.h"
#include "framework/signals/TaskUtils.h"

namespace game::signals {

template <class... A> class IObservableFromEvent : public virtual IDisposable {
public:
    using Source = Action<Action<A...>>;
    virtual Ref<IDisposable> Subscribe(Action<A...> observer) = 0;  // One adapter serves one subscription.
    virtual Ref<IObservableFromEvent> FromEvent(Source add, Source remove) = 0;
    // Completes after the next notice, within 50 ms of it; also when the token is found cancelled between two looks.
    virtual Task<> AsTask(CancelToken ct = {}) = 0;
};

template <class... A> class FromEventObservable : public Object, public IObservableFromEvent<A...> {
public:
    using Source = Action<Action<A...>>;

    Ref<IDisposable> Subscribe(Action<A...> observer) override {
        m_observer = observer;
        if (m_add) m_add(observer);
        return this;
    }

    Ref<IObservableFromEvent<A...>> FromEvent(Source add, Source remove) override {
        m_add = std::move(add);
        m_remove = std::move(remove);
        return this;
    }

    Task<> AsTask(CancelToken ct = {}) override {
        if (ct.IsCancelled()) co_return;
        Weak<FromEventObservable> weak = Ref<FromEventObservable>(this);  // The event must not keep the adapter alive.
        Subscribe([weak](A...) {
            if (auto self = weak.Lock()) self->m_raised = true;
        });
        co_await TaskUtils::WaitUntilAsync([this] { return m_raised; }, ct);
        m_raised = false;
    }

    void Dispose() override {
        if (m_observer && m_remove) m_remove(m_observer);
        m_add = m_remove = {};
        m_observer = {};
    }

private:
    Source m_add, m_remove;
    Action<A...> m_observer;
    bool m_raised = false;
};

template <class... A> class ReactiveActionEvent {
public:
    template <class... F> Token Subscribe(F... f) { return m_action->Add(std::move(f)...); }

    template <class... F> void Unsubscribe(F... f) { m_action->Remove(std::move(f)...); }

    void Invoke(A... a) const { (*m_action)(a...); }

    Ref<IObservableFromEvent<A...>> AsObservable() const {
        auto action = m_action;  // The action lives while somebody observes.
        return New<FromEventObservable<A...>>()->FromEvent([action](Action<A...> f) { action->Add(f); },
                                                           [action](Action<A...> f) { action->Remove(f); });
    }

private:
    struct List : Actions<A...> {};

    Ref<List> m_action = New<List>();
};

// Notifies only when the value really changes.
template <class T> class ReactiveActionProperty : public ReactiveActionEvent<T> {  // Invoke notifies without storing
public:
    using Equal = Func<bool, const T&, const T&>;

    explicit ReactiveActionProperty(T value = T(), Equal equal = {}) : m_value(value), m_equal(std::move(equal)) {}

    const T& Value() const { return m_value; }

    void SetValue(T value) {
        if (m_equal ? m_equal(m_value, value) : value == m_value) return;
        m_value = value;
        this->Invoke(value);
    }

private:
    T m_value;
    Equal m_equal;
};

}  // namespace game::signals
