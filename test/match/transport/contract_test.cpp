/*
 * Checks how typed match messages become JSON packets for the server and are read back. A packet
 * names an assembly and a type beside its data, and unpacking finds the message type by these
 * names. Two kinds of bad input are kept apart throughout: an intact packet of an unknown type
 * gives an empty message, while a damaged packet or unreadable data throws JsonError. Later tests
 * read single values such as roles, cards and time spans, and the last one ties the phases to the
 * registered message types.
 */
#include <gmock/gmock.h>

#include "match/transport/contract/cards.h"
#include "match/transport/contract/chat.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/session.h"
#include "match/transport/packet/packet.h"
#include "test/support/game_test.h"

using engine::Json;
using engine::JsonError;
using testing::ElementsAre;

namespace match {
namespace {

struct Contract : test::GameTest {};

/// Gives each member a value of its own, as its present one shows the kind.
Json Filled(const Json& value, int& count) {
    // The count is shared by the whole recursion and grows with every value visited, maps
    // included, so that members next to each other differ.
    ++count;
    if (value.IsBool()) return !value.Bool();
    // Stays between 0 and 2: a count of 4 gives 1, a count of 5 gives 2.
    if (value.IsInt()) return count % 3;
    if (value.IsMap()) {
        Json filled = Json::Object();
        for (auto& [name, member] : value.Members())
            filled.Set(name, Filled(member, count));
        return filled;
    }
    // Null, lists and whatever else has no case here stay as they are.
    if (!value.IsString()) return value;
    // Identifiers and dates are tried before the plain text below, as in JSON they are strings too
    // and would be kept unchanged there.
    if (Guid::Parse(value.String())) return Guid::New().Text();
    // The count moves the date by milliseconds, so a count of 5 ends in .128 and the fraction has
    // to survive the journey as well.
    if (foundation::ParseDateTime(value.String()))
        return foundation::FormatDateTime(DateTime(std::chrono::milliseconds(1'790'000'000'123 + count)));
    // Only an empty text is replaced. One with content may have to keep a certain form: a time
    // span's "00:00:00", for one, could not be read back from free text.
    return value.String().empty() ? "text " + std::to_string(count) : value.String();
}

TEST_F(Contract, EveryMessageArrivesAsItWasSent) {
    // Without this, a registry that is empty or mostly missing would pass the loop below
    // unnoticed.
    ASSERT_GT(WireType::All().size(), 150u);
    for (auto& type : WireType::All()) {
        SCOPED_TRACE(type.name);
        int count = 0;
        // Reading an empty object gives a message with its default values, and writing that shows
        // which members it has. Filled then changes them, so a member lost on the way can't hide
        // behind its default.
        const Json wanted = Filled(type.write(type.read(Json::Object()).get()), count);
        for (Envelope envelope : {Envelope::None, Envelope::General, Envelope::Rejoin, Envelope::Request}) {
            Message sent;
            sent.kind = {&type, envelope};
            sent.body = type.read(wanted);
            // These two envelopes hold responses only. For any other message the round trip has to
            // throw; whether packing or unpacking does so is left open.
            if ((envelope == Envelope::General || envelope == Envelope::Rejoin) && !sent.Response()) {
                EXPECT_THROW(RpcProtocolV2_0::UnpackMessage(RpcProtocolV2_0::PackMessage(sent)), JsonError);
                continue;
            }
            Message arrived = RpcProtocolV2_0::UnpackMessage(RpcProtocolV2_0::PackMessage(sent));
            EXPECT_EQ(arrived.kind, sent.kind);
            // Compares the written text, which covers all members without needing an equality for
            // each message type.
            EXPECT_EQ(type.write(arrived.body.get()).Text(), wanted.Text());
        }
    }
}

TEST_F(Contract, PacketsHaveTheServersForm) {
    Guid match = Guid::New(), client = Guid::New();
    // Each case gives a message with the exact names and data expected for it. The data also fixes
    // how unset and special values are written: an unset match is the all-zero identifier, an
    // unset requester is -1, Disqualified is -2, and a role is an object with its class in
    // "$type". In an envelope, the type in double brackets carries an assembly of its own, apart
    // from that of the envelope.
    struct {
        Message message;
        std::string assembly, type, data;
    } cases[] = {
        {Ping{.MatchId = match, .ClientId = client}, "Frameworks.Contract", "Frameworks.Contract.Ping",
         R"({"MatchId":")" + match.Text() + R"(","ClientId":")" + client.Text() + R"("})"},
        {GeneralResponseModel<RoleDistributionResponse>{{.Role = RoleType::DetectiveRoleType}},
         "InterfaceAdapters.Contract",
         "InterfaceAdapters.Contract.GameResponse.GeneralResponseModel`1[[GameRules.Application.Contract.Boundary.Output.Responses.RoleDistributionResponse, "
         "GameRules.Application.Contract, Version=1.0.0.0, Culture=neutral, PublicKeyToken=null]]",
         R"({"response":{"MatchId":"00000000-0000-0000-0000-000000000000","Role":{"$type":)"
         R"("GameRules.Application.Contract.Boundary.Output.Responses.Roles.DetectiveRoleType, GameRules.Application.Contract"}}})"},
        {GeneralGameRequestModel<GameMasterScoreRequest>{{{}, match, client},
                                                         {.Score = GameMasterScoreType::Disqualified}},
         "InterfaceAdapters.Contract",
         "InterfaceAdapters.Contract.GameRequest.GeneralGameRequestModel`1[[GameRules.Application.Contract.Boundary.Input.Requests.GameMaster.GameMasterScoreRequest, "
         "GameRules.Application.Contract, Version=1.0.0.0, Culture=neutral, PublicKeyToken=null]]",
         R"({"request":{"requesterId":-1,"Score":-2},"matchGuid":")" + match.Text() + R"(","requesterGuid":")" +
             client.Text() + R"("})"},
    };
    for (auto& c : cases) {
        Json packet = Json::Parse(RpcProtocolV2_0::PackMessage(c.message));
        EXPECT_EQ(packet["assemblyName"].String(), c.assembly);
        EXPECT_EQ(packet["typeName"].String(), c.type);
        // Taken from the message, since the packet holds its data in base64.
        EXPECT_EQ(c.message.Payload().Text(), c.data);
    }
}

/// A packet as a server might write it.
std::string Packet(const std::string& type, const std::string& dataInBase64,
                   const std::string& assembly = "GameRules.Application.Contract") {
    // The data is passed in already encoded, so that a test can also hand over broken base64.
    return Json{{"rawData", dataInBase64}, {"typeName", type}, {"assemblyName", assembly}}.Text();
}

TEST_F(Contract, WhatIsNoMessageIsRefused) {
    const std::string responses = "GameRules.Application.Contract.Boundary.Output.Responses.", empty = "e30=";  // {}
    // The data is a valid empty object in every case, so only the names can be the reason for the
    // refusal. They include a known response under a foreign assembly, a class that is no message
    // by itself, and a known response in an unknown envelope.
    for (auto& unknown : {Packet("System.Diagnostics.Process", empty), Packet(responses + "NoSuchResponse", empty),
                          Packet(responses + "GameEnded", empty, "System"), Packet(responses + "Roles.RoleType", empty),
                          Packet("", empty),
                          Packet("InterfaceAdapters.Contract.GameResponse.OtherModel`1[[" + responses +
                                     "GameEnded, GameRules.Application.Contract]]",
                                 empty, "InterfaceAdapters.Contract")})
        EXPECT_FALSE(RpcProtocolV2_0::UnpackMessage(unknown)) << unknown;
    const std::string envelope = "InterfaceAdapters.Contract.GameResponse.GeneralResponseModel`1[[" + responses +
                                 "GameEnded, GameRules.Application.Contract]]";
    const std::string valid = Packet(responses + "GameEnded", empty);
    // Shows that the undamaged packet is accepted; otherwise the broken ones below could fail for
    // a reason they all share.
    ASSERT_TRUE(RpcProtocolV2_0::UnpackMessage(valid));
    // The length of 3 is needed because the text starts with a zero byte, which would otherwise
    // end it. The 100,000 brackets check that deep nesting ends in an error and not in an
    // exhausted stack; they are also why the failure message is cut to 200 characters.
    for (auto& broken :
         {std::string(), std::string("\x00\xff\x12", 3), std::string("[]"), std::string("{}"),
          std::string(100'000, '['), valid.substr(0, 80), Packet(responses + "GameEnded", "???"),
          Packet(responses + "GameEnded", "W10=") /* [] */, Packet(responses + "GameEnded", "e30") /* cut */,
          Packet(envelope, "eyJyZXNwb25zZSI6bnVsbH0=", "InterfaceAdapters.Contract") /* {"response":null} */})
        EXPECT_THROW(RpcProtocolV2_0::UnpackMessage(broken), JsonError) << broken.substr(0, 200);
}

// In the two assemblies accepted here the last part of the name is enough.
TEST_F(Contract, BareMessagesOfTheServerAreReadInAnyNamespaceOfTheirAssembly) {
    EXPECT_TRUE(
        RpcProtocolV2_0::UnpackMessage(Packet("Elsewhere.ClientMatchToken", "e30=", "InterfaceAdapters.Contract"))
            .Body<ClientMatchToken>());
    EXPECT_TRUE(RpcProtocolV2_0::UnpackMessage(Packet("Frameworks.Contract.Health.Pong", "e30=", "Frameworks.Contract"))
                    .Body<Pong>());
    EXPECT_FALSE(RpcProtocolV2_0::UnpackMessage(Packet("Elsewhere.Pong", "e30=", "System")));
    // The default assembly of Packet is the one with the game's responses, where the full
    // namespace has to match: GameEnded is accepted under its own but not under this one.
    EXPECT_FALSE(RpcProtocolV2_0::UnpackMessage(Packet("Elsewhere.GameEnded", "e30=")));
}

template <class T> T Read(const char* json) { return engine::FromJson<T>(Json::Parse(json)); }
// Gives a JSON object whose only member names a class: TAG("Roles", "MayorRoleType") ends in
// "Responses.Roles.MayorRoleType, GameRules.Application.Contract". The parts are joined as
// adjacent literals, so both arguments must be string literals.
#define TAG(place, name)                                                                    \
    R"({"$type":"GameRules.Application.Contract.Boundary.Output.Responses.)" place "." name \
    R"(, GameRules.Application.Contract"})"

TEST_F(Contract, RolesAndCardsAreToldByTheirClass) {
    // JSON keys are always text, so the player numbers arrive as "3" and "7" and are turned into
    // integers; a key such as "three" is refused below.
    auto binding = Read<GameMasterPlayerRoleBinding>(
        R"({"PlayerRoles":{"3":)" TAG("Roles", "MayorRoleType") R"(,"7":)" TAG("Roles", "GodFatherRoleType") "}}");
    EXPECT_THAT(binding.PlayerRoles,
                ElementsAre(std::pair(3, RoleType::MayorRoleType), std::pair(7, RoleType::GodFatherRoleType)));
    EXPECT_EQ(Read<LastMoveCardAnnouncement>(R"({"LastMoveCardType":)" TAG("LastMoveCard", "VertigoType") "}")
                  .LastMoveCardType,
              LastMoveCardType::VertigoType);
    EXPECT_EQ(Read<RoleDistributionResponse>(R"({"Role":null})").Role, RoleType::None);

    // Null is how a missing role is written. An empty object, a class called None or the class of
    // a card in a role's place is an error and doesn't quietly become RoleType::None.
    EXPECT_THROW(Read<RoleDistributionResponse>(R"({"Role":{}})"), JsonError);
    EXPECT_THROW(Read<RoleDistributionResponse>(R"({"Role":)" TAG("Roles", "None") "}"), JsonError);
    EXPECT_THROW(Read<RoleDistributionResponse>(R"({"Role":)" TAG("LastMoveCard", "VertigoType") "}"), JsonError);
    EXPECT_THROW(Read<GameMasterPlayerRoleBinding>(R"({"PlayerRoles":{"three":)" TAG("Roles", "MayorRoleType") "}}"),
                 JsonError);
}

TEST_F(Contract, AResponseMayNameItselfInsideItsEnvelope) {
    Message night = GeneralResponseModel<NightAnnouncementResponse>{{.NightNumber = 2}};
    // Makes the envelope name the general Response as its content. The actual class then has to
    // come from the data, or the receiver couldn't tell which response it is.
    night.untyped = true;
    EXPECT_TRUE(Json::Parse(RpcProtocolV2_0::PackMessage(night))["typeName"].String().starts_with(
        "InterfaceAdapters.Contract.GameResponse.GeneralResponseModel`1[[GameRules.Application.Contract.Boundary.Output.Response, "));
    Message arrived = RpcProtocolV2_0::UnpackMessage(RpcProtocolV2_0::PackMessage(night));
    EXPECT_TRUE(arrived.untyped);
    // The kind is the same as for an envelope that names its content; only the untyped flag tells
    // the two apart.
    EXPECT_EQ(arrived.kind, KindOf<GeneralResponseModel<NightAnnouncementResponse>>());
    EXPECT_EQ(arrived.As<GeneralResponseModel<NightAnnouncementResponse>>().response.NightNumber, 2);
}

TEST_F(Contract, SoMayARequest) {
    Message warning = GeneralGameRequestModel<GameMasterPublicWarningRequest>{{}, {{.Target = 4}}};
    warning.untyped = true;
    EXPECT_NE(Json::Parse(RpcProtocolV2_0::PackMessage(warning))["typeName"].String().find(
                  "`1[[GameRules.Application.Contract.Boundary.Input.Requests.Request, "),
              std::string::npos);
    const Message arrived = RpcProtocolV2_0::UnpackMessage(RpcProtocolV2_0::PackMessage(warning));
    // Body gives null if the message holds another type, so the test has to stop here before the
    // pointer is used.
    ASSERT_TRUE(arrived.Body<GameMasterPublicWarningRequest>());
    EXPECT_EQ(arrived.Body<GameMasterPublicWarningRequest>()->Target, 4);
}

TEST_F(Contract, SpansOfTime) {
    using namespace std::chrono_literals;
    // A fraction is written with seven digits and left out when it is zero. The days stand before
    // a dot and the sign applies to the whole: "-2.03:04:05.6000000" is minus 2 * 24 + 3 = 51
    // hours, 4 minutes and 5.6 seconds.
    for (auto& [text, span] : {std::pair<const char*, foundation::TimeSpan>{"01:00:05", 1h + 5s},
                               {"00:00:00", 0s},
                               {"-2.03:04:05.6000000", -(51h + 4min + 5s + 600ms)}}) {
        EXPECT_EQ(engine::ToJson(span), Json(text));
        EXPECT_EQ(engine::FromJson<foundation::TimeSpan>(text), span);
    }
    // All three parts are required, seconds end at 59, and even one trailing space is refused.
    for (auto* wrong : {"", "5", "1:2", "01:00:61", "01:00:05 ", "a.01:00:05"})
        EXPECT_THROW(engine::FromJson<foundation::TimeSpan>(wrong), JsonError) << wrong;
}

TEST_F(Contract, EachPhaseIsBegunByAMessage) {
    for (Phase phase : engine::EnumAll<Phase>())
        if (phase != Phase::None)
            EXPECT_TRUE(std::ranges::count(WireType::All(), phase, &WireType::phase)) << engine::EnumName(phase);
}

}  // namespace
}  // namespace match
