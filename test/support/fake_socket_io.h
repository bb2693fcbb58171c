#pragma once
#include "net/socket/best_socket_io_client.h"

namespace test {

/// The Socket.IO servers of a test. Nothing happens by itself: the test accepts, pushes, refuses and breaks off.
///
///     FakeSocketIo sockets;                                   // a member of the fixture
///     ... the game connects ...
///     sockets.Last().Accept();
///     sockets.Last().Push("chat", {{"id", "5"}, {"message", "hi"}});
///     EXPECT_EQ(sockets.Last().sent.back().event, "subscribe");
class FakeSocketIo {
public:
    struct Sent {
        std::string event;
        engine::Json argument;
    };
    class Link final : public engine::SocketIoPort {
    public:
        explicit Link(std::shared_ptr<std::vector<Link*>> all) : all_(std::move(all)) { all_->push_back(this); }
        ~Link() override { std::erase(*all_, this); }

        std::string url, space;  // where the game went, and the namespace it asked for
        Options options;
        std::vector<Sent> sent;
        std::string Query(const std::string& name) const {
            for (auto& [key, value] : options.query)
                if (key == name) return value;
            return {};
        }
        void Accept() {
            joined_ = true;
            joined.Raise(space);
        }
        void Refuse(const std::string& message) {
            joined_ = false;
            refused.Raise(space, {{"message", message}});
        }
        void Lose(const std::string& cause = "transport close") {
            joined_ = false;
            left.Raise(space, cause);
        }
        /// What the game acknowledges with is put into `acknowledged`.
        void Push(const std::string& event, engine::Json argument,
                  std::optional<engine::Json>* acknowledged = nullptr) {
            Message message{space, event, {std::move(argument)}, {}};
            if (acknowledged)
                message.answer = [acknowledged](engine::Json::List arguments) { *acknowledged = std::move(arguments); };
            received.Raise(message);
        }

        void Connect(const std::string& to, Options how) override {
            url = to;
            options = std::move(how);
            if (options.renew) options.renew(options);
        }
        void Disconnect() override {
            if (std::exchange(joined_, false)) left.Raise(space, "io client disconnect");
        }
        void Join(const std::string& name) override { space = name; }
        void Leave(const std::string&) override { Disconnect(); }
        bool Joined(const std::string&) const override { return joined_; }
        void Emit(const std::string& event, engine::Json::List arguments, const std::string&) override {
            sent.push_back({event, arguments.empty() ? engine::Json() : arguments[0]});
        }
        void EmitAck(const std::string& event, engine::Json::List arguments, Ack, double,
                     const std::string& name) override {
            Emit(event, std::move(arguments), name);
        }

    private:
        std::shared_ptr<std::vector<Link*>> all_;  // the game may let go after the test's end
        bool joined_ = false;
    };

    FakeSocketIo() {
        net::newSocketIo = [this] { return std::make_unique<Link>(all_); };
    }
    ~FakeSocketIo() { net::newSocketIo = engine::SocketIoPort::Make; }
    Link& Last() { return *links.at(links.size() - 1); }

private:
    std::shared_ptr<std::vector<Link*>> all_ = std::make_shared<std::vector<Link*>>();

public:
    const std::vector<Link*>& links = *all_;  // that the game holds now
};

}  // namespace test
