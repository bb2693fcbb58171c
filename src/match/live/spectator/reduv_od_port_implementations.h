#pragma once
#include "matchside/tv/reduv_od_ports.h"

namespace match {

class ReduvOdGameServerGateImplementation final : public engine::Object, public matchside::ReduvOdGameServerGate {
public:
    engine::Task<matchside::Rejection> EnsureConnected() override;
};

/// Runs the spectator entry against a timeout, and turns its errors into messages.
class ReduvOdSpectatorJoinerImplementation final : public engine::Object, public matchside::ReduvOdSpectatorJoiner {
public:
    engine::Task<matchside::Rejection> Join(std::string matchGuid) override;
};

}  // namespace match
