// The calendar's clock as a service, so that tests and cheats can turn it.
//   Inject<IDateTimeProvider> m_clock;   ...   m_clock->CurrentDateTime()
#pragma once
#include "engine/core/Ref.h"
#include "framework/data/DateTime.h"

namespace game::data {

class IDateTimeProvider {
public:
    virtual ~IDateTimeProvider() = default;
    virtual DateTime CurrentDateTime() = 0;
};

class DefaultDateTimeProvider : public Object, public IDateTimeProvider {
public:
    DateTime CurrentDateTime() override { return DateTime::UtcNow(); }
};

class CustomDateTimeProvider : public Object, public IDateTimeProvider {  // Its time changes only when it is set.
public:
    explicit CustomDateTimeProvider(DateTime dateTime) : m_customDateTime(dateTime) {}

    DateTime CurrentDateTime() override { return m_customDateTime; }

    void SetCustomDateTime(DateTime dateTime) { m_customDateTime = dateTime; }

    void AdvanceTime(double seconds) { m_customDateTime = m_customDateTime + seconds; }

private:
    DateTime m_customDateTime;
};

}  // namespace game::data
