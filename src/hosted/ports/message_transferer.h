#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/state_service.h"
#include "hosted/wire/records.h"

namespace hosted {

enum class MatchType { Online, Offline };

/// Enciphers command texts with the match's key: AES-256-GCM, then Base64. Until a key is set it has a random one.
class EncryptionManager final : public foundation::StateService<EncryptionManager> {
public:
    EncryptionManager();
    /// False, and no change, unless the key has 32 bytes.
    bool SetKey(std::string key);
    std::string Encrypt(std::string_view text) const;
    std::optional<std::string> Decrypt(std::string_view text) const;

private:
    std::string key_;
};

/// Carries one seat's command texts.
class IMessageTransferer {
public:
    /// The text is still enciphered. `senderId` is the seat that the transport saw it come from.
    using Listener = engine::Callback<void(int opCode, const std::string& text, int senderId)>;

    virtual ~IMessageTransferer() = default;
    virtual MatchType GetMatchType() const = 0;
    /// Enciphers the text and sends it to those seats; with none, to every seat, the sender too.
    virtual void SendMessage(int opCode, const std::string& message, const SeatIds& playerIds) = 0;
    virtual void OnTransfererRecieveMatchState(int opCode, const std::string& rawData, int senderId) = 0;
    virtual void AppendToListenerCallbacks(Listener listener) = 0;
    virtual void SetAckCallBack(engine::Callback<void(int seat)> callback) = 0;
};

/// A transport derives from this: it implements SendMessage, passes on what arrives, and reports who is there.
class BaseMessageTransferer : public engine::Object, public IMessageTransferer {
public:
    void OnTransfererRecieveMatchState(int opCode, const std::string& rawData, int senderId) override;
    void AppendToListenerCallbacks(Listener listener) override { listeners_.push_back(std::move(listener)); }
    void SetAckCallBack(engine::Callback<void(int)> callback) override { onAck_ = std::move(callback); }

    /// Stores the host and, if it is another one, raises `hostChanged`.
    void SetHost(int seat);

    int hostId = 0;
    // The transport raises these, with a seat or a count. The strategy listens, and knows what the host has to do.
    engine::Event<> hostChanged;
    engine::Event<int> playerLeft, playerRejoined;
    engine::Event<int> rejoinedPlayerNeedsData, spectatorNeedsData;
    engine::Event<int> spectatorCountChanged;

private:
    std::vector<Listener> listeners_;
    engine::Callback<void(int)> onAck_;
};

/// Stands in for the relay in a match within one process. Delivers at once, to all.
class OfflineMessageBus final : public foundation::StateService<OfflineMessageBus> {
public:
    void ResetListener() { messageListenerCallbacks_.clear(); }
    void AppendToListenerCallbacks(IMessageTransferer::Listener callback) {
        messageListenerCallbacks_.push_back(std::move(callback));
    }
    void BroadcastMessage(int opCode, const std::string& message, int senderId);

private:
    std::vector<IMessageTransferer::Listener> messageListenerCallbacks_;
};

class OfflineMessageTransferer final : public BaseMessageTransferer {
public:
    explicit OfflineMessageTransferer(int seat);
    MatchType GetMatchType() const override { return MatchType::Offline; }
    void SendMessage(int opCode, const std::string& message, const SeatIds& playerIds) override;

private:
    int seat_;
};

}  // namespace hosted
