/*
 * Carries messages between ENet peers and the callbacks. Serve turns ENet's events into calls of
 * the Handle methods, which local clients reach directly, so both kinds follow the same path. Ids
 * come from one counter and are never reused, and a peer carries its id in its data pointer.
 */
#include "practice/udp_server.h"

#include <enet/enet.h>

#include <stdexcept>

namespace practice {

UdpServer::UdpServer(int port, int mostClients) {
    ENetAddress address{.port = enet_uint16(port)};
    enet_address_set_host_ip(&address, "127.0.0.1");
    // Two channels, 0 for reliable messages and 1 for the others, with no bandwidth limit.
    host_ = enet_host_create(&address, std::size_t(mostClients), 2, 0, 0);
    if (!host_) throw std::runtime_error(fmt::format("UDP port {} can't be opened", port));
}

UdpServer::~UdpServer() {
    for (auto& [id, peer] : clients_)
        enet_peer_disconnect_now(peer, 1);
    enet_host_destroy(host_);
}

int UdpServer::Port() const { return host_->address.port; }

void UdpServer::Serve() {
    // A timeout of 0 never waits: the loop handles what has arrived and returns.
    for (ENetEvent event; enet_host_service(host_, &event, 0) > 0;) {
        auto id = int(reinterpret_cast<std::intptr_t>(event.peer->data));
        if (event.type == ENET_EVENT_TYPE_CONNECT) {
            event.peer->data = reinterpret_cast<void*>(std::intptr_t(id = ++lastId_));
            // ENet derives from this estimate how long it waits before resending.
            event.peer->roundTripTime = 100;
            clients_[id] = event.peer;
            HandleConnect(id);
        } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
            HandleDisconnect(id);
        } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
            std::string message(reinterpret_cast<const char*>(event.packet->data), event.packet->dataLength);
            enet_packet_destroy(event.packet);
            HandleMessage(id, std::move(message));
        }
    }
}

int UdpServer::AddLocalClient(LocalClient client) {
    localClients_[++lastId_] = std::move(client);
    HandleConnect(lastId_);
    return lastId_;
}

void UdpServer::HandleConnect(int client) {
    awaitingFirstMessage_.insert(client);
    Send(client, "");
    if (joined) joined(client);
}

void UdpServer::HandleMessage(int client, std::string message) {
    if (received) received(client, std::move(message));
    // Only the first message finds the client in the set, so later ones get no such reply.
    if (awaitingFirstMessage_.erase(client)) Send(client, "");  // dropped when `received` closed the client
}

void UdpServer::HandleDisconnect(int client) {
    // Forgotten before `left` runs, so a Send from there to this client does nothing.
    clients_.erase(client);
    localClients_.erase(client);
    awaitingFirstMessage_.erase(client);
    if (left) left(client);
}

void UdpServer::Send(int client, const std::string& message, bool reliable) {
    if (auto local = localClients_.find(client); local != localClients_.end()) return local->second.send(message);
    auto peer = clients_.find(client);
    if (peer == clients_.end()) return;
    auto kind = reliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;
    auto* packet = enet_packet_create(message.data(), message.size(), kind);
    // ENet takes over the packet only when sending succeeds; otherwise it is still ours to free.
    if (enet_peer_send(peer->second, reliable ? 0 : 1, packet) < 0) enet_packet_destroy(packet);
}

void UdpServer::Close(int client) {
    if (auto local = localClients_.find(client); local != localClients_.end()) return local->second.close();
    auto peer = clients_.find(client);
    if (peer != clients_.end()) enet_peer_disconnect_later(peer->second, 1);
}

}  // namespace practice
