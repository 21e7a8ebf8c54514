// Opens, finds and closes popups and banners for code that does not know the popup host.
//   m_popups->Show<SettingsPopup>();     if (auto shop = m_popups->GetOpenedPopup<ShopPopup>()) shop->Refresh();
#pragma once
#include "shared/Forward.h"
#include "shared/contracts/IPopup.h"
#include "shared/contracts/ViewType.h"

namespace game::contracts {

class IPopupContent;

class IPopupService {
public:
    virtual ~IPopupService() = default;

    template <class T> Ref<T> Show(const PopupContent& args = {}, const PopupAnalytics& analyticsData = {}) {
        return ShowOf(ViewType::Of<T>(), args, analyticsData).template As<T>();
    }

    // Returns null if the template from the bundle has no T. The content is applied to the popup.
    template <class T> Ref<T> ShowFromBundle(const Ref<Entity>& popup, const PopupAnalytics& analyticsData = {}) {
        return ShowFromBundle<T>(popup, nullptr, analyticsData, nullptr);
    }

    template <class T>
    Ref<T> ShowFromBundle(const Ref<Entity>& popup, const Ref<IPopupContent>& content,
                          const PopupAnalytics& analyticsData,
                          const Ref<parameters::GameParametersBase>& gameParameters) {
        return ShowTemplate(ViewType::Of<T>(), popup, content, analyticsData, gameParameters).template As<T>();
    }

    template <class T> Ref<T> ShowFromFactory(Func<Ref<T>> factory, const PopupAnalytics& analyticsData = {}) {
        return ShowMade([factory]() -> Ref<Object> { return factory().template As<Object>(); }, analyticsData)
            .template As<T>();
    }

    template <class T> bool IsOpen() { return IsOpenOf(ViewType::Of<T>()); }  // Matches exactly that class.

    template <class T> Ref<T> GetOpenedPopup(bool showIfNotOpen = false, const PopupAnalytics& analyticsData = {}) {
        return GetOpenedOf(ViewType::Of<T>(), showIfNotOpen, analyticsData).template As<T>();
    }

    template <class T> void CloseIfVisible(bool immediate = false) { CloseOf(ViewType::Of<T>(), immediate); }

    template <class T> Ref<T> OpenBanner() { return OpenBannerOf(ViewType::Of<T>()).template As<T>(); }

    template <class T> bool IsBannerOpen(bool allowSubclass = false) {
        return IsBannerOpenOf(ViewType::Of<T>(), allowSubclass);
    }

    template <class T> Ref<T> GetOpenedBanner() { return GetOpenedBannerOf(ViewType::Of<T>()).template As<T>(); }

    template <class T> void CloseBanner(bool allowSubclass = false) { CloseBannerOf(ViewType::Of<T>(), allowSubclass); }

protected:
    virtual Ref<Object> ShowOf(ViewType type, const PopupContent& args, const PopupAnalytics& analyticsData) = 0;
    virtual Ref<Object> ShowTemplate(ViewType type, const Ref<Entity>& popup, const Ref<IPopupContent>& content,
                                     const PopupAnalytics& analyticsData,
                                     const Ref<parameters::GameParametersBase>& gameParameters) = 0;
    virtual Ref<Object> ShowMade(Func<Ref<Object>> factory, const PopupAnalytics& analyticsData) = 0;
    virtual bool IsOpenOf(ViewType type) = 0;
    virtual Ref<Object> GetOpenedOf(ViewType type, bool showIfNotOpen, const PopupAnalytics& analyticsData) = 0;
    virtual void CloseOf(ViewType type, bool immediate) = 0;
    virtual Ref<Object> OpenBannerOf(ViewType type) = 0;
    virtual bool IsBannerOpenOf(ViewType type, bool allowSubclass) = 0;
    virtual Ref<Object> GetOpenedBannerOf(ViewType type) = 0;
    virtual void CloseBannerOf(ViewType type, bool allowSubclass) = 0;
};

}  // namespace game::contracts
