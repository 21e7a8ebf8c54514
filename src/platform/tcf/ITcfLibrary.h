// The phone's library that draws the consent dialog of the Transparency and Consent Framework (TCF) and stores the
// answer on the device.
#pragma once
#include <functional>
#include <string>

namespace game::tcf {

class ITcfLibrary {
public:
    // The library may call these on any thread. A status is the number of a tcf::Status.
    struct Listener {
        std::function<void()> onDialogShowing;
        std::function<void(int status)> onSuccess;
        std::function<void(int status, int error, std::string message)> onError;
    };

    virtual ~ITcfLibrary() = default;
    virtual void SetLoggingEnabled(bool enabled) = 0;
    virtual void Initialize(bool isChild, Listener listener) = 0;
    virtual void ShowDialog(bool isOptionsDialog, Listener listener) = 0;
    virtual bool IsOptionsDialogRequired() = 0;
    virtual int GetStatus() = 0;

    virtual std::string GetTcfString() = 0;
    virtual std::string GetAdditionalConsentsString() = 0;
    virtual std::string ExportBackup() = 0;                  // Returns all TCF data of the device as one text.
    virtual void ImportBackup(const std::string& json) = 0;  // Replaces them.
};

}  // namespace game::tcf
