// OfferManagerBase: offers that pop up for a while, and when each was shown and bought.
#pragma once
#include "engine/scene/Assets.h"
#include "framework/data/DateTime.h"
#include "shared/contracts/IShop.h"

namespace game::bases {

class OfferManagerBase : public Object, public contracts::IOfferManagerBase {
public:
    struct OfferTiming {  // It is stored with times like "03/05/2024 13:07:09", the month first.
        std::string OfferID, Time, PurchaseTime;
        bool Sold = false;

        void Describe(Fields& f) { f("OfferID", OfferID)("Time", Time)("PurchaseTime", PurchaseTime)("Sold", Sold); }

        data::DateTime ShowTime() const { return Read(Time); }  // The default is the year 1.

        void SetShowTime(data::DateTime time) { Time = Written(time); }

        data::DateTime SoldTime() const { return Read(PurchaseTime); }

        void SetSoldTime(data::DateTime time) { PurchaseTime = Written(time); }

    private:
        static data::DateTime Read(const std::string& stored);
        static std::string Written(data::DateTime time);
    };

    struct OfferTimingList {
        std::vector<OfferTiming> OfferTimings;

        void Describe(Fields& f) { f("OfferTimings", OfferTimings); }
    };
};

}  // namespace game::bases
