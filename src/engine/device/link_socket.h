#pragma once
#include "engine/kernel/node.h"

namespace engine {

/// How a link reaches a running game on a desktop: through a socket in the game's data folder, which only its owner can
/// write to. What arrives is raised as Device::linkOpened. Of two games with one data folder the first has the socket.
class LinkSocket final : public Component {
public:
    /// Sends a link to the game that runs with this data folder. False when there is none.
    static bool Forward(const std::string& link);

    void OnCreate() override;
    void OnFrame(double) override;
    void OnDestroy() override;

private:
    int socket_ = -1;
};

}  // namespace engine
