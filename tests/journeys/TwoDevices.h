// One player with a phone and a tablet, which takes over the phone's login. Only one of them runs at a time. The server
// lies in the data folder of the game, so it moves along.
#pragma once
#include <filesystem>

#include "engine/files/Files.h"
#include "engine/files/ScratchFolder.h"
#include "journeys/Journey.h"

namespace game {

template <class Base> class OnTwoDevices : public Base {
protected:
    void TakeUp(const std::string& device) {
        namespace fs = std::filesystem;
        fs::path from = this->DataFolder(), to = m_devices.Path() + "/" + device;
        if (from == to) return;
        auto server = fs::relative(Files::UserFolder() + "/server", from);
        this->End();
        if (fs::exists(to)) {
            fs::remove_all(to / server);
            fs::copy(from / server, to / server, fs::copy_options::recursive);
        } else {
            fs::copy(from, to, fs::copy_options::recursive);
        }
        this->Settings().dataFolder = to;
        this->Restart();
        this->WaitForScene("DezeroRava");
    }

private:
    ScratchFolder m_devices;
};

}  // namespace game
