// Bases of controls that show one model, and whose subscriptions and tasks end at the right moment.
//   class ScoreRow : public ModelControlBase<ScoreModel> {
//       void OnModelUpdate(const Ref<ScoreModel>& model) override {
//           OnModelDisposables.Add(model->OnChanged()->Subscribe({this, &ScoreRow::Refresh}));
//           CountUpAsync(OnModelTokenSource.Token()).Forget();
//       }
//   };
// Overrides of OnDisabled and OnDestroyed must call the base. Popups use PopupControlBase.h.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/signals/Disposables.h"

namespace game::ui {

// Adds two lifetimes to a component class: until it is disabled, and until it is destroyed.
template <class Base> class WithLifetimes : public Base {
public:
    void OnDisabled() override {
        Base::OnDisabled();
        std::exchange(OnDisableTokenSource, {}).Cancel();
        OnDisableDisposables.Clear();
    }

    void OnDestroyed() override {
        Base::OnDestroyed();
        OnDestroyTokenSource.Cancel();
        OnDisableTokenSource.Cancel();
        OnDisableDisposables.Dispose();
        OnDestroyDisposables.Dispose();
    }

protected:
    CancelSource OnDestroyTokenSource, OnDisableTokenSource;
    signals::CompositeDisposable OnDestroyDisposables, OnDisableDisposables;
};

// Adds a model to a component class, and a third lifetime: until another model is set.
template <class Base, class T> class WithModel : public Base {
public:
    // The token also ends the model of a control that never awoke. OnDestroyed is not called for that one.
    WithModel() {
        this->DestroyToken().OnCancel([this] {
            OnModelTokenSource.Cancel();
            OnModelDisposables.Dispose();
        });
    }

    const Ref<T>& Model() const { return m_model; }

    // Setting the same model again rebuilds the control, too.
    virtual void SetModel(const Ref<T>& model) {
        if (m_model.GetCell()) ClearModelSubscriptions();
        m_model = model;
        OnModelUpdate(Ref<T>(model));
    }

protected:
    virtual void OnModelUpdate(const Ref<T>& model) = 0;

    void ClearModelSubscriptions() {
        std::exchange(OnModelTokenSource, {}).Cancel();
        OnModelDisposables.Clear();
    }

    CancelSource OnModelTokenSource;
    signals::CompositeDisposable OnModelDisposables;

private:
    Ref<T> m_model;
};

class ControlBase : public WithLifetimes<Component> {};

template <class T> class IModelControlBase {
public:
    virtual ~IModelControlBase() = default;
    virtual void SetModel(const Ref<T>& model) = 0;
    virtual Ref<Entity> SceneObject() const = 0;
};

template <class T> class ModelControlBase : public WithModel<ControlBase, T>, public IModelControlBase<T> {
public:
    void SetModel(const Ref<T>& model) override { WithModel<ControlBase, T>::SetModel(model); }

    Ref<Entity> SceneObject() const override { return this->Owner(); }
};

}  // namespace game::ui
