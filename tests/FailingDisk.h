// A disk that fails, and a process that loses its power while it writes.
#pragma once
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <fstream>
#include <map>
#include <set>

#include "engine/core/Log.h"
#include "engine/files/Disk.h"
#include "engine/files/FileWriter.h"

namespace game {

// Waits for no flush: what a test writes need not outlive the machine.
class QuickDisk : public Disk {
public:
    QuickDisk() { Use(this); }

    ~QuickDisk() override { Use(m_outer); }

    QuickDisk(const QuickDisk&) = delete;

    int Flush(int) override { return 0; }

private:
    Disk* m_outer = &Current();
};

// Fails at one call: with an error of the system, or (error 0) because the power went. Then nothing reaches the disk
// from there on, and what was written but not flushed is lost.
class FailingDisk : public QuickDisk {
public:
    FailingDisk(int failAt, int error) : m_failAt(failAt), m_error(error) {}

    ~FailingDisk() override {
        if (Failed() && !m_error) LoseUnflushed();
    }

    bool Failed() const {
        FileWriter::Finish();
        return m_calls > m_failAt;
    }

    bool AllFlushed() const {
        FileWriter::Finish();
        return m_unflushed.empty();
    }

    int Create(const std::string& path, int rights) override {
        if (Fails()) return -1;
        int file = Disk::Create(path, rights);
        m_paths[file] = path;
        m_unflushed.insert(path);
        return file;
    }

    ssize_t Write(int file, const char* bytes, std::size_t count, std::size_t at) override {
        // The rest comes later.
        return Fails() ? -1 : Disk::Write(file, bytes, std::min<std::size_t>(count, 1000), at);
    }

    int SetLength(int file, std::size_t length) override { return Fails() ? -1 : Disk::SetLength(file, length); }

    int Flush(int file) override {
        if (Fails()) return -1;
        m_unflushed.erase(m_paths[file]);
        return QuickDisk::Flush(file);
    }

    int Rename(const std::string& from, const std::string& to) override {
        if (Fails()) return -1;
        if (m_unflushed.erase(from)) m_unflushed.insert(to);
        m_unflushed.insert(to.substr(0, to.rfind('/')));  // The folder has a new name in it.
        return Disk::Rename(from, to);
    }

    int Open(const std::string& path) override {
        if (Fails()) return -1;
        int file = Disk::Open(path);
        m_paths[file] = path;
        return file;
    }

    int Remove(const std::string& path) override { return Fails() ? -1 : Disk::Remove(path); }

protected:
    virtual void OnPowerCut() {}

    void LoseUnflushed() {
        for (auto& path : m_unflushed) std::ofstream(path, std::ios::trunc);
    }

private:
    bool Fails() {
        errno = m_error ? m_error : EIO;
        int call = m_calls++;
        if (!m_error && call == m_failAt) OnPowerCut();
        return m_error ? call == m_failAt : call >= m_failAt;
    }

    int m_failAt, m_error, m_calls = 0;
    std::map<int, std::string> m_paths;
    std::set<std::string> m_unflushed;
};

// Runs it in a process of its own, whose power goes at the given call to the disk. False: it came to its end before.
template <class F> bool RunUntilPowerCut(int failAt, F run) {
    enum End { Finished, Cut, Threw };

    struct Machine : FailingDisk {
        explicit Machine(int failAt) : FailingDisk(failAt, 0) {}

        void OnPowerCut() override {
            LoseUnflushed();
            ::_exit(Cut);
        }
    };

    pid_t child = ::fork();
    if (child == 0) {
        Machine machine(failAt);
        try {
            run();
            FileWriter::Finish();
        } catch (...) { ::_exit(Threw); }
        ::_exit(Finished);
    }
    int status = -1;
    ::waitpid(child, &status, 0);
    if (!WIFEXITED(status) || WEXITSTATUS(status) == Threw) throw Error("the process came to a bad end");
    return WEXITSTATUS(status) == Cut;
}

}  // namespace game
