#pragma once
#include "engine/link/udp.h"

namespace test {

/// A UdpPort that loses a share of the unreliable messages it is to send; the same ones in every run.
class LossyPort final : public engine::UdpPort, public engine::Object {
public:
    explicit LossyPort(double loss) : lost_(loss) {
        port_->opened.Add(this, [this] { opened.Raise(); });
        port_->received.Add(this, [this](const std::string& message) { received.Raise(message); });
        port_->closed.Add(this, [this](End end) { closed.Raise(end); });
    }
    ~LossyPort() override { Retire(); }

    void Open(const std::string& host, int port, Options options) override { port_->Open(host, port, options); }
    void Send(std::string message, bool reliable) override {
        if (reliable || !lost_(random_)) port_->Send(std::move(message), reliable);
    }
    void Close() override { port_->Close(); }
    bool IsOpen() const override { return port_->IsOpen(); }
    double RoundTrip() const override { return port_->RoundTrip(); }

private:
    std::unique_ptr<UdpPort> port_ = Make();
    std::mt19937 random_{1};
    std::bernoulli_distribution lost_;
};

}  // namespace test
