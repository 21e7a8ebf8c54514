// Indexed factories create the object that belongs to a key. An installer registers one recipe for each key:
//   InjectionIndexedFactory<LossAversionState, IState> states(c);
//   states.BindFor<OutOfMovesState>(LossAversionState::OutOfMoves).FromNew();
//   states.BindIndexedDictionary();
//   states.BindFinalFactory();
// Consumers inject an ordinary factory:   Inject<Factory<IState, LossAversionState>> m_states;
// Another installer of the same context adds keys with a binder of its own, and calls only BindFor.
#pragma once
#include "engine/core/OrderedMap.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Entity.h"

namespace game::assets {

template <class TIndex, class TType> class IIndexedFactory {
public:
    virtual ~IIndexedFactory() = default;
    virtual const TIndex& Index() const = 0;
    virtual Ref<TType> Create() = 0;
};

// Holds the recipe of one key. Without a call of one of the From functions, it creates nothing.
template <class TIndex, class TConcreteBase, class TConcrete>
class IndexedFactory : public Object, public IIndexedFactory<TIndex, TConcreteBase> {
public:
    using Recipe = Func<Ref<TConcrete>, Container&>;

    IndexedFactory(TIndex index, Container& container) : m_index(std::move(index)), m_container(&container) {}

    const TIndex& Index() const override { return m_index; }

    Ref<TConcreteBase> Create() override { return m_recipe ? m_recipe(*m_container) : nullptr; }

    void FromMethod(Recipe recipe) { m_recipe = std::move(recipe); }

    void FromNew() {
        FromMethod([](Container& c) { return c.Create<TConcrete>(); });
    }

    // Every call of Create returns this one object.
    void FromInstance(Ref<TConcrete> instance) {
        FromMethod([instance](Container&) { return instance; });
    }

    // Create copies the template into the active scene and returns the copy's component.
    void FromTemplate(std::string path) {
        FromMethod([path](Container& c) {
            return Instantiate(Assets::Get<Entity>(path), nullptr, Ref<Container>(&c))->template Find<TConcrete>();
        });
    }

private:
    TIndex m_index;
    Container* m_container;  // The container destroys this factory when it ends.
    Recipe m_recipe;
};

// All factories of a family by their keys. A key that is registered twice throws an ArgumentError.
template <class TKey, class TType>
class IndexedFactoryDictionary : public OrderedMap<TKey, Ref<IIndexedFactory<TKey, TType>>> {
public:
    explicit IndexedFactoryDictionary(const std::vector<Ref<IIndexedFactory<TKey, TType>>>& factories) {
        for (auto& factory : factories) this->Add(factory->Index(), factory);
    }
};

// The factory that consumers receive. Create throws a NullReferenceError for an unknown key.
template <class TIndex, class TOut> class GenericIndexedFinalFactory : public Factory<TOut, TIndex> {
public:
    explicit GenericIndexedFinalFactory(Ref<IndexedFactoryDictionary<TIndex, TOut>> dictionary) {
        this->Create = [dictionary](TIndex index) {
            auto* factory = dictionary->Find(index);
            if (!factory) throw NullReferenceError("Factory wasn't found");
            return (*factory)->Create();
        };
    }
};

// Registers a family of factories in a container.
template <class TIndex, class TBase> class InjectionIndexedFactory {
public:
    using Dictionary = IndexedFactoryDictionary<TIndex, TBase>;

    explicit InjectionIndexedFactory(Container& container) : m_container(container) {}

    template <class TConcrete = TBase> IndexedFactory<TIndex, TBase, TConcrete>& BindFor(TIndex index) {
        return BindIndexedFactory<IndexedFactory<TIndex, TBase, TConcrete>>(std::move(index));
    }

    template <class TFactory> TFactory& BindIndexedFactory(TIndex index) {
        auto factory = New<TFactory>(std::move(index), m_container);
        m_container.SingleFrom<TFactory, IIndexedFactory<TIndex, TBase>>([factory](Container&) { return factory; });
        return *factory;
    }

    // The dictionary is built when the context starts, so a doubled key is reported at once.
    void BindIndexedDictionary() {
        if (std::exchange(m_isDictionary, true)) throw BindingError("Trying to bind dictionary twice");
        auto collect = [](Container& c) { return New<Dictionary>(c.ResolveAll<IIndexedFactory<TIndex, TBase>>()); };
        m_container.SingleFrom<Dictionary>(collect).AtStart();
    }

    void BindFinalFactory() {
        using Final = GenericIndexedFinalFactory<TIndex, TBase>;
        m_container.SingleFrom<Final, Factory<TBase, TIndex>>(
            [](Container& c) { return New<Final>(c.Resolve<Dictionary>()); });
    }

private:
    Container& m_container;
    bool m_isDictionary = false;
};

}  // namespace game::assets
