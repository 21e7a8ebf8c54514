// Opens, finds and closes popups and banners for code that does not know the popup host.
//   m_popups->Show<SettingsPopup>();     if (auto shop = m_popups->GetOpenedPopup<ShopPopup>()) shop->Refresh();
#pragma once
#include "engine/core/Container.h"
#include "shared/contracts/IPopup.h"
#include "shared/contracts/Parameters.h"

namespace game {
class Entity;
}
namespace game::parameters {
class GameParametersBase;
}

namespace game::contracts {

class IPopupContent;

class IPopupService {
public:
    struct PopupClass {
        TypeKey type;
        bool (*is)(IPopup&);  // also of derived ones
        template <class T> static PopupClass Of() {
            return {&KeyName<T>, [](IPopup& p) { return dynamic_cast<T*>(&p) != nullptr; }};
        }
    };
    virtual ~IPopupService() = default;

    template <class T> Ref<T> Show(const PopupContent& args = {}, const Parameters& analyticsData = {}) {
        return ShowOf(PopupClass::Of<T>(), args, analyticsData).template As<T>();
    }
    // Null when the template, which came out of a bundle, has no T; the content dresses it.
    template <class T> Ref<T> ShowFromBundle(const Ref<Entity>& popup, const Parameters& analyticsData = {}) {
        return ShowTemplate(PopupClass::Of<T>(), popup, nullptr, analyticsData, nullptr).template As<T>();
    }
    template <class T>
    Ref<T> ShowFromBundle(const Ref<Entity>& popup, const Ref<IPopupContent>& content, const Parameters& analyticsData,
                          const Ref<parameters::GameParametersBase>& gameParameters) {
        return ShowTemplate(PopupClass::Of<T>(), popup, content, analyticsData, gameParameters).template As<T>();
    }
    template <class T> Ref<T> ShowFromFactory(Func<Ref<T>> factory, const Parameters& analyticsData = {}) {
        return ShowMade([factory]() -> Ref<IPopup> { return factory(); }, analyticsData).template As<T>();
    }
    template <class T> bool IsOpen() { return IsOpenOf(PopupClass::Of<T>()); }  // of exactly that class
    template <class T> Ref<T> GetOpenedPopup(bool showIfNotOpen = false, const Parameters& analyticsData = {}) {
        return GetOpenedOf(PopupClass::Of<T>(), showIfNotOpen, analyticsData).template As<T>();
    }
    template <class T> void CloseIfVisible(bool immediate = false) { CloseOf(PopupClass::Of<T>(), immediate); }

    template <class T> Ref<T> OpenBanner() { return OpenBannerOf(PopupClass::Of<T>()).template As<T>(); }
    template <class T> bool IsBannerOpen(bool allowSubclass = false) {
        return IsBannerOpenOf(PopupClass::Of<T>(), allowSubclass);
    }
    template <class T> Ref<T> GetOpenedBanner() { return GetOpenedBannerOf(PopupClass::Of<T>()).template As<T>(); }
    template <class T> void CloseBanner(bool allowSubclass = false) {
        CloseBannerOf(PopupClass::Of<T>(), allowSubclass);
    }

protected:
    virtual Ref<IPopup> ShowOf(PopupClass type, const PopupContent& args, const Parameters& analyticsData) = 0;
    virtual Ref<IPopup> ShowTemplate(PopupClass type, const Ref<Entity>& popup, const Ref<IPopupContent>& content,
                                     const Parameters& analyticsData,
                                     const Ref<parameters::GameParametersBase>& gameParameters) = 0;
    virtual Ref<IPopup> ShowMade(Func<Ref<IPopup>> factory, const Parameters& analyticsData) = 0;
    virtual bool IsOpenOf(PopupClass type) = 0;
    virtual Ref<IPopup> GetOpenedOf(PopupClass type, bool showIfNotOpen, const Parameters& analyticsData) = 0;
    virtual void CloseOf(PopupClass type, bool immediate) = 0;
    virtual Ref<IPopup> OpenBannerOf(PopupClass type) = 0;
    virtual bool IsBannerOpenOf(PopupClass type, bool allowSubclass) = 0;
    virtual Ref<IPopup> GetOpenedBannerOf(PopupClass type) = 0;
    virtual void CloseBannerOf(PopupClass type, bool allowSubclass) = 0;
};

}  // namespace game::contracts
