// OsprinBilling: purchases in the platform's store, as shared code and event screens see them.
#pragma once
#include "shared/contracts/IOsprinServices.h"

namespace game::osprin {
struct CatalogPrice;
}

namespace game::bases {

class OsprinProductWrapper : public Object {  // A product of the store.
public:
    virtual std::string GetId() const = 0;
    virtual std::string GetName() const = 0;
    virtual std::string GetPriceString() const = 0;  // Players read this price.
    virtual float GetReferencePrice() const = 0;     // Analytics compare it, so all use one currency.
    virtual std::string GetProductStoreName() const = 0;
    virtual Ref<osprin::CatalogPrice> GetCatalogPrice() const = 0;
};

class OsprinBilling : public Object {
public:
    using PaymentStatus = contracts::PaymentStatus;
    virtual PaymentStatus CurrentPaymentStatus() = 0;
    virtual void SetCurrentPaymentStatus(PaymentStatus status) = 0;
    virtual Ref<OsprinProductWrapper> GetProduct(const std::string& productId) = 0;  // Returns null for an unknown id.
    virtual bool IsFastSpringProduct(const std::string& productId) = 0;              // These are sold on the web.

    // With the previous and the present status.
    Actions<PaymentStatus, PaymentStatus>& RaisePaymentStatusChanged() { return m_raisePaymentStatusChanged; }

    void PaymentStatusChanged(PaymentStatus previous, PaymentStatus current) {
        m_raisePaymentStatusChanged(previous, current);
    }

private:
    Actions<PaymentStatus, PaymentStatus> m_raisePaymentStatusChanged;
};

}  // namespace game::bases
