#include "engine/device/link_socket.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstring>

#include "engine/device/device.h"
#include "engine/device/store.h"

namespace engine {
namespace {

constexpr const char* kFileName = "links.socket";
constexpr std::size_t kMaxLinkBytes = 4096;

/// The socket's address. It goes through the open folder, since an address holds no more than 107 bytes of a path.
class Address {
public:
    Address() : folder_(open(Folders::Persistent().c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC)) {
        fmt::format("/proc/self/fd/{}/{}", folder_, kFileName).copy(address_.sun_path, sizeof address_.sun_path - 1);
    }
    Address(const Address&) = delete;
    ~Address() {
        if (folder_ >= 0) close(folder_);
    }
    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&address_); }

private:
    int folder_;
    sockaddr_un address_{.sun_family = AF_UNIX};
};

int NewSocket() { return socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0); }

/// False when no game listens. While its queue is full, one does.
bool Send(const std::string& link, int flags) {
    const int sender = NewSocket();
    constexpr timeval kPatience{.tv_sec = 3, .tv_usec = 0};
    setsockopt(sender, SOL_SOCKET, SO_SNDTIMEO, &kPatience, sizeof kPatience);
    const bool isHeard =
        sendto(sender, link.data(), link.size(), flags, Address().Get(), sizeof(sockaddr_un)) >= 0 || errno == EAGAIN;
    close(sender);
    return isHeard;
}

void RemoveSocketFile() { unlink((Folders::Persistent() / kFileName).c_str()); }

}  // namespace

bool LinkSocket::Forward(const std::string& link) { return Send(link, 0); }

void LinkSocket::OnCreate() {
    if (Send("", MSG_DONTWAIT)) return;  // another game listens
    std::error_code ignored;
    std::filesystem::create_directories(Folders::Persistent(), ignored);
    RemoveSocketFile();  // of a game that was killed
    socket_ = NewSocket();
    fchmod(socket_, S_IRUSR | S_IWUSR);  // the file gets this mode
    if (bind(socket_, Address().Get(), sizeof(sockaddr_un)) == 0) return;
    errorLog(std::string("links can't reach this game while it runs: ") + std::strerror(errno));
    close(std::exchange(socket_, -1));
}

void LinkSocket::OnFrame(double) {
    if (socket_ < 0) return;
    char bytes[kMaxLinkBytes];
    const auto size = recv(socket_, bytes, sizeof bytes, MSG_TRUNC | MSG_DONTWAIT);
    if (size > 0 && std::size_t(size) <= sizeof bytes) Device::linkOpened.Raise(std::string(bytes, std::size_t(size)));
}

void LinkSocket::OnDestroy() {
    if (socket_ < 0) return;
    RemoveSocketFile();
    close(std::exchange(socket_, -1));
}

}  // namespace engine
