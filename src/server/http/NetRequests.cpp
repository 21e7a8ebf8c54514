#include "server/http/NetRequests.h"

#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::server {

NetRequestsJournal::NetRequestsJournal(int capacity) : m_capacity(capacity) {
    if (capacity < 1) throw ArgumentError("capacity");
    m_buffer.resize(capacity);
}

void NetRequestsJournal::Record(const NetRequestData& request) {
    std::lock_guard lock(m_lock);
    m_buffer[m_position] = request;
    m_position = (m_position + 1) % m_capacity;
    m_count = std::min(m_count + 1, m_capacity);
}

std::vector<NetRequestData> NetRequestsJournal::GetLastRequests(int n, double seconds) const {
    if (n < 0 || n > m_capacity) throw ArgumentError("n");
    std::lock_guard lock(m_lock);
    auto now = data::DateTime::UtcNow();
    std::vector<NetRequestData> kept;
    for (int i = 0; i < std::min(n, m_count); ++i) {
        auto& request = m_buffer[(m_position - 1 - i + m_capacity) % m_capacity];
        if (now - request.Timestamp <= seconds) kept.push_back(request);
    }
    return kept;
}

NetRequestsMonitor::NetRequestsMonitor(Ref<NetRequestsJournal> journal, float monitoringIntervalMs,
                                       Thresholds thresholds, Ref<contracts::IOsprinServices> osprinServices,
                                       Ref<ClientOperationManager> clientOperationManager)
    : m_journal(std::move(journal)),
      m_intervalSeconds(monitoringIntervalMs / 1000),
      m_thresholds(thresholds),
      m_osprinServices(std::move(osprinServices)),
      m_clientOperationManager(std::move(clientOperationManager)) {}

void NetRequestsMonitor::StartMonitoringAsync() {
    if (std::exchange(m_isMonitoring, true)) return;
    m_tokenSource = {};
    MonitorAsync(m_tokenSource.Token()).Forget();
}

void NetRequestsMonitor::Dispose() {
    m_isMonitoring = false;
    m_tokenSource.Cancel();
}

Task<> NetRequestsMonitor::MonitorAsync(CancelToken ct) {
    while (!ct.IsCancelled()) {
        co_await Delay(m_intervalSeconds, ct);
        OnMonitoringIntervalElapsed();
    }
}

void NetRequestsMonitor::OnMonitoringIntervalElapsed() {
    if (m_osprinServices->InternetReachability() == Reachability::None) return;
    if (m_clientOperationManager->CurrentSyncStatus() == records::SyncStatus::Failed) return;

    // Sizes and operations are summed over as many requests as are allowed, or over all if their number is free.
    int summed = m_thresholds.requests > 0 ? m_thresholds.requests : m_journal->Capacity();
    int64_t packetSize = 0, operations = 0;
    for (auto& request : m_journal->GetLastRequests(summed, m_intervalSeconds)) {
        packetSize += request.PacketSize;
        operations += request.OperationsCount;
    }
    Check("Packet size", packetSize, m_thresholds.packetSize);
    Check("requests", std::ssize(m_journal->GetLastRequests(m_journal->Capacity(), m_intervalSeconds)),
          m_thresholds.requests);
    Check("operations", operations, m_thresholds.operations);
}

void NetRequestsMonitor::Check(const char* what, int64_t value, int threshold) const {
    if (threshold <= 0 || value <= threshold) return;
    LogError(std::string(what) + " threshold exceeded: " + std::to_string(value) + "/" + std::to_string(threshold) +
             ", interval sec: " + ToJson(m_intervalSeconds));
}

}  // namespace game::server
