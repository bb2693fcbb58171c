// What the contract holds for a game server, and the game itself doesn't use.
#include "match/transport/contract/logger.h"
#include "match/transport/contract/server_ports.h"
#include "match/transport/encryption/aes_gcm_encryptor.h"

namespace match {
namespace {

TEST(PacketEncryption, OnlyAnUnchangedPacketIsReadWithItsKey) {
    const AesGcmEncryptor encryptor(std::string(32, 'k'));
    const std::string packet = encryptor.Encrypt("سلام");
    // The 28 bytes are a 12-byte nonce and a 16-byte tag in front of the ciphertext. The word has
    // 8 bytes in UTF-8, so the packet has 36.
    EXPECT_EQ(packet.size(), std::string("سلام").size() + 28);
    // Equal texts must give different packets, since each encryption needs its own nonce.
    EXPECT_NE(packet, encryptor.Encrypt("سلام"));
    EXPECT_EQ(encryptor.Decrypt(packet), "سلام");
    for (std::size_t changed : {0, 12, 28}) {  // in the nonce, the tag, the ciphertext
        std::string forged = packet;
        forged[changed] ^= 1;
        EXPECT_THROW(encryptor.Decrypt(forged), std::runtime_error) << changed;
    }
    EXPECT_THROW(AesGcmEncryptor(std::string(32, 'x')).Decrypt(packet), std::runtime_error);
    // At 27 bytes even the nonce and the tag do not fit, which is reported as a bad argument and
    // not as a failed authentication.
    EXPECT_THROW(encryptor.Decrypt(packet.substr(0, 27)), std::invalid_argument);
    EXPECT_THROW(AesGcmEncryptor("short"), std::invalid_argument);
}

TEST(ContractLogger, WritesErrorsAlwaysAndTheRestOnlyForDebugging) {
    std::ostringstream out;
    Output::ConsoleLogger logger(out);
    // The level is matched by case: "debug" leaves the warning out, "DEBUG" lets the information
    // through. The logger exists before either value is set, so it cannot have read the variable
    // at construction.
    setenv("LOG_LEVEL", "debug", 1);
    logger.LogWarning("quiet");
    logger.LogError("as it is {0}");
    setenv("LOG_LEVEL", "DEBUG", 1);
    logger.LogInformation("seat {1} of {0}", {"ten", "7"});
    unsetenv("LOG_LEVEL");
    EXPECT_EQ(out.str(), "\33[31m[ERROR] as it is {0}\33[0m\n\33[36m[INFO] seat 7 of ten\33[0m\n");

    Output::LoggerService installed(logger);
    Output::ConsoleLogger other;
    // The braces matter: with parentheses the statement would declare a new variable named
    // `other`.
    EXPECT_THROW(Output::LoggerService{other}, Output::LoggerServiceAlreadyExistsException);
    EXPECT_EQ(&Output::LoggerService::Instance(), &logger);
}

TEST(Envelopes, AreFilledOnlyWithTheirOwnResponse) {
    RejoinResponseModel<DayAnnouncementResponse> replay;
    const Message day = GeneralResponseModel<DayAnnouncementResponse>{{.Day = 3}};
    Ports::Fill(replay, day);
    EXPECT_EQ(replay.response.Day, 3);
    // A response of another type empties the envelope, so the 3 from before does not survive as a
    // stale day.
    Ports::Fill(replay, GeneralResponseModel<NightAnnouncementResponse>{{.NightNumber = 2}});
    EXPECT_EQ(replay.response.Day, 0);
    Ports::Fill(replay, day);
    Ports::Flush(replay);
    EXPECT_EQ(replay.response.Day, 0);
}

}  // namespace
}  // namespace match
