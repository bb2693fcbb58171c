#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <thread>

#include "engine/link/web_socket.h"
#include "test/practice/link/link.h"

using namespace engine;

namespace {

/// A certificate for "localhost" that nobody knows, made once: the links read each file of known ones once.
struct Identity {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    Identity() {
        X509_set_version(certificate, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
        X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_set_pubkey(certificate, key);
        X509_NAME* name = X509_get_subject_name(certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
        X509_set_issuer_name(certificate, name);
        X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
        X509_add_ext(certificate, names, -1);
        X509_EXTENSION_free(names);
        X509_sign(certificate, key, EVP_sha256());
    }
    void Write(const std::filesystem::path& path) const {
        FILE* file = std::fopen(path.c_str(), "w");
        PEM_write_X509(file, certificate);
        std::fclose(file);
    }
    static const Identity& Get() {
        static const Identity identity;
        return identity;
    }
};

/// Puts TLS before a plain server of this machine.
class TlsFront {
public:
    explicit TlsFront(int behind) : behind_(behind) {
        std::signal(SIGPIPE, SIG_IGN);
        SSL_CTX_use_certificate(context_, Identity::Get().certificate);
        SSL_CTX_use_PrivateKey(context_, Identity::Get().key);
        listener_ = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address = Local(0);
        socklen_t size = sizeof address;
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener_, 8);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        acceptor_ = std::thread([this] {
            while (Ready(listener_))
                connections_.emplace_back([this, client = accept(listener_, nullptr, nullptr)] { Serve(client); });
        });
    }
    ~TlsFront() {
        stop_ = true;
        acceptor_.join();  // from then on nothing adds a connection
        for (auto& connection : connections_)
            connection.join();
        close(listener_);
        SSL_CTX_free(context_);
    }

private:
    static sockaddr_in Local(int port) { return {AF_INET, htons(std::uint16_t(port)), {htonl(INADDR_LOOPBACK)}, {}}; }
    bool Ready(int one, int other = -1) {
        for (pollfd waiting[] = {{one, POLLIN, 0}, {other, POLLIN, 0}}; !stop_;)
            if (poll(waiting, 2, 10) > 0) return true;
        return false;
    }
    void Serve(int client) {
        int server = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address = Local(behind_);
        SSL* tls = SSL_new(context_);
        SSL_set_fd(tls, client);
        char bytes[4096];
        if (connect(server, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 && SSL_accept(tls) == 1) {
            while (SSL_pending(tls) || Ready(client, server)) {
                pollfd waiting[] = {{client, POLLIN, 0}, {server, POLLIN, 0}};
                poll(waiting, 2, 0);
                if (waiting[0].revents || SSL_pending(tls)) {
                    int size = SSL_read(tls, bytes, sizeof bytes);
                    if (size <= 0 || write(server, bytes, std::size_t(size)) < 0) break;
                }
                if (waiting[1].revents) {
                    auto size = read(server, bytes, sizeof bytes);
                    if (size <= 0 || SSL_write(tls, bytes, int(size)) <= 0) break;
                }
            }
        }
        SSL_free(tls);
        close(client);
        close(server);
    }

    int behind_, listener_ = -1;
    SSL_CTX* context_ = SSL_CTX_new(TLS_server_method());
    std::atomic<bool> stop_ = false;
    std::thread acceptor_;
    std::vector<std::thread> connections_;  // the acceptor's, until it has ended

public:
    int port = 0;
};

}  // namespace

using Tls = test::Link;

TEST_F(Tls, OnlyAKnownCertificateWithTheRightNameIsAccepted) {
    TlsFront front(web.Port());
    std::string port = ":" + std::to_string(front.port);
    auto http = HttpPort::Make();
    EXPECT_EQ(Call(*http, {.url = "https://localhost" + port + "/echo"}).fault, HttpResponse::Fault::Tls);
    EXPECT_EQ(Call(*http, {.url = "https://localhost" + port + "/echo", .verify = false}).status, 201);

    std::string old = std::getenv("SSL_CERT_FILE") ? std::getenv("SSL_CERT_FILE") : "";
    auto known = std::filesystem::temp_directory_path() / (fmt::format("link_test_{}.pem", getpid()));
    Identity::Get().Write(known);
    setenv("SSL_CERT_FILE", known.c_str(), 1);
    EXPECT_EQ(Call(*http, {.url = "https://localhost" + port + "/echo"}).status, 201);
    EXPECT_EQ(Call(*http, {.url = "https://127.0.0.1" + port + "/echo"}).fault, HttpResponse::Fault::Tls);
    struct Case {
        const char* host;
        bool verify, opens;
    } cases[] = {{"wss://localhost", true, true}, {"wss://127.0.0.1", true, false}, {"wss://127.0.0.1", false, true}};
    for (auto [host, verify, opens] : cases) {
        auto link = WsLink::Make();
        std::string heard, end;
        link->received.Add(&Root(), [&](std::string message, bool) { heard = message; });
        link->closed.Add(&Root(), [&](const WsLink::End& how) { end = how.reason; });
        link->Open(host + port, {.headers = {{"Authorization", "Bearer t"}}, .verify = verify});
        link->Send("hello");
        EXPECT_TRUE(RunUntil([&] { return !heard.empty() || !end.empty(); }));
        EXPECT_EQ(heard, opens ? "hello" : "") << host << end;
        EXPECT_EQ(end.find("certificate verify failed") != end.npos, !opens) << end;
    }
    std::filesystem::remove(known);
    old.empty() ? unsetenv("SSL_CERT_FILE") : setenv("SSL_CERT_FILE", old.c_str(), 1);
}
