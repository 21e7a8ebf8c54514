// How well the game runs on this device, and for how long it has been played.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Enum.h"
#include "shared/contracts/Parameters.h"

namespace game::signals {
template <class... A> class IObservableFromEvent;
}

namespace game::contracts {

class IPerformanceMonitor : public virtual IDisposable {
public:
    virtual float AverageFps() = 0;
    virtual float MedianFps() = 0;
    virtual float MinFps() = 0;
    virtual float MaxFps() = 0;
    virtual int SlowFrames50ms() = 0;  // Counts the frames that took longer than 50 ms.
    virtual int SlowFrames100ms() = 0;
    virtual int SlowFrames200ms() = 0;
    virtual void StartMonitoring() = 0;
    virtual void StopMonitoring() = 0;
    virtual void PauseMonitoring() = 0;
    virtual bool IsTrackingEnabled() = 0;
    virtual float TotalSecondsRecorded() = 0;
    virtual Ref<signals::IObservableFromEvent<float>> OnFpsDropMeasured() = 0;
};

class IMetaAnalyticsProvider {
public:
    virtual ~IMetaAnalyticsProvider() = default;
    virtual Parameters GetMetaAnalytics() = 0;
    virtual Ref<IPerformanceMonitor> PerformanceMonitor() = 0;
};

ENUM(DeviceTier, Unknown, Low, Medium, High)

class IDevicePerformanceProvider {
public:
    virtual ~IDevicePerformanceProvider() = default;
    virtual DeviceTier CurrentDeviceTier() = 0;
    virtual bool ShouldOptimizeParticles() = 0;
};

class ITimeAnalytics {  // Measures real time in the foreground.
public:
    virtual ~ITimeAnalytics() = default;
    virtual double TimeElapsedInSeconds() = 0;
    virtual Actions<double>& OneSecondTick() = 0;  // Passes the seconds since the last tick.
    virtual void StartTracking() = 0;
    virtual void StopTracking() = 0;
    virtual void PauseTracking() = 0;
    virtual void ResumeTracking() = 0;
    virtual void UpdateTracking() = 0;  // Call it every frame.
};

}  // namespace game::contracts
