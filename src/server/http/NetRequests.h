// A journal of the latest network requests, and a monitor that logs an error when there is too much traffic.
#pragma once
#include <mutex>

#include "engine/core/Task.h"
#include "framework/data/DateTime.h"
#include "shared/Forward.h"

namespace game::server {

class ClientOperationManager;

struct NetRequestData {
    ENUM_MEMBER(RequestType, GET, POST, DELETE)

    RequestType Type = RequestType::GET;
    int PacketSize = 0;
    int OperationsCount = 0;
    data::DateTime Timestamp = data::DateTime::UtcNow();
};

class NetRequestsJournal : public Object {  // Any thread may use it.
public:
    explicit NetRequestsJournal(int capacity);

    int Capacity() const { return m_capacity; }

    void Record(const NetRequestData& request);  // It replaces the oldest record when the journal is full.
    // Of the newest n records, returns those that are at most that old, newest first. Throws if n is out of range.
    std::vector<NetRequestData> GetLastRequests(int n, double seconds) const;

private:
    const int m_capacity;
    std::vector<NetRequestData> m_buffer;
    int m_position = 0, m_count = 0;
    mutable std::mutex m_lock;
};

class NetRequestsMonitor : public Object {
public:
    struct Thresholds {  // They apply to one interval. A value of 0 or less turns its check off.
        int requests = 0, packetSize = 0, operations = 0;
    };

    NetRequestsMonitor(Ref<NetRequestsJournal> journal, float monitoringIntervalMs, Thresholds thresholds,
                       Ref<contracts::IOsprinServices> osprinServices,
                       Ref<ClientOperationManager> clientOperationManager);

    void StartMonitoringAsync();
    void OnMonitoringIntervalElapsed();
    void Dispose();

private:
    Task<> MonitorAsync(CancelToken ct);
    void Check(const char* what, int64_t value, int threshold) const;

    Ref<NetRequestsJournal> m_journal;
    float m_intervalSeconds;
    Thresholds m_thresholds;
    Ref<contracts::IOsprinServices> m_osprinServices;
    Ref<ClientOperationManager> m_clientOperationManager;
    CancelSource m_tokenSource;
    bool m_isMonitoring = false;
};

}  // namespace game::server
