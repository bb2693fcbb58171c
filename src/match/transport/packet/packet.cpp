/*
 * Converts contract messages to the text of a packet and back. A packet is a JSON object with an
 * assembly name, a type name and the message's own JSON as Base64. On reading, a plain type name
 * is looked up directly, while a generic one first selects the envelope and then the class inside
 * it. Both directions share one table, so an envelope's class name and the member holding its
 * content agree.
 */
#include "match/transport/packet/packet.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "match/transport/contract/names.h"

namespace match {
namespace {

using engine::Json;
using engine::JsonError;

struct EnvelopeNames {
    Envelope envelope;
    std::string name, member;
};
const std::vector<EnvelopeNames> kEnvelopes{
    {Envelope::General, names::kGeneralResponse, "response"},
    {Envelope::Rejoin, names::kRejoinResponse, "response"},
    {Envelope::Request, names::kGeneralRequest, "request"},
};
// Envelope::None has no row; callers take the null as "no envelope".
const EnvelopeNames* Names(Envelope envelope) {
    for (auto& e : kEnvelopes)
        if (e.envelope == envelope) return &e;
    return nullptr;
}

/// What an envelope names when its content names itself.
const char* BaseName(Envelope envelope) {
    return envelope == Envelope::Request ? names::kAnyRequest : names::kAnyResponse;
}

// "Name, Assembly", after which a version may follow.
std::pair<std::string_view, std::string_view> Split(std::string_view text) {
    // "A.B, C, Version=1" gives "A.B" and "C"; without a comma the assembly is empty.
    auto comma = std::min(text.find(", "), text.size());
    auto assembly = text.substr(std::min(comma + 2, text.size()));
    return {text.substr(0, comma), assembly.substr(0, assembly.find(','))};
}
const WireType* Find(std::pair<std::string_view, std::string_view> name) {
    return WireType::Find(name.first, name.second);
}

}  // namespace

std::string MessageKind::Name() const {
    if (!type) return "nothing";
    auto* names = Names(envelope);
    return names ? names->name.substr(names->name.rfind('.') + 1) + "<" + type->shortName + ">" : type->shortName;
}

Json Message::Payload() const {
    // Needs a message that has a type; an empty one can't be written.
    Json inside = kind.type->write(body.get());
    auto* names = Names(kind.envelope);
    if (!names) return inside;
    // The envelope's type name then gives only the base class, so the content has to carry its
    // real class, which UnpackMessage reads from "$type".
    if (untyped)
        inside.MutableMembers().insert(inside.MutableMembers().begin(),
                                       {"$type", kind.type->name + ", " + kind.type->assembly});
    Json payload{{names->member, std::move(inside)}};
    if (kind.envelope == Envelope::Request) {
        payload.Set("matchGuid", matchGuid.Text());
        payload.Set("requesterGuid", requesterGuid.Text());
    }
    return payload;
}

std::string RpcProtocolV2_0::PackMessage(const Message& message) {
    const WireType& type = *message.kind.type;
    std::string assembly = type.assembly, name = type.name;
    if (auto* names = Names(message.kind.envelope)) {
        if (message.untyped) {
            assembly = names::kRules;
            name = BaseName(message.kind.envelope);
        }
        // This is .NET's notation for a generic class with one type argument. It uses the
        // content's assembly, so it has to be built before that variable is replaced by the
        // envelope's.
        name =
            names->name + "`1[[" + name + ", " + assembly + ", Version=1.0.0.0, Culture=neutral, PublicKeyToken=null]]";
        assembly = names::kAdapters;
    }
    return Json{{"assemblyName", assembly}, {"typeName", name}, {"rawData", engine::ToBase64(message.Payload().Text())}}
        .Text();
}

Message RpcProtocolV2_0::UnpackMessage(std::string_view packet) {
    const Json json = Json::Parse(packet);
    const std::string &name = json["typeName"].String(), &assembly = json["assemblyName"].String();
    Message message;
    const auto rawData = engine::FromBase64(json["rawData"].String());
    if (!rawData) throw JsonError("rawData is not Base64");
    const Json payload = Json::Parse(*rawData);
    const Json* inside = &payload;

    if (auto brackets = name.find("`1[[");
        brackets != std::string::npos && name.ends_with("]]") && assembly == names::kAdapters) {
        for (auto& e : kEnvelopes)
            if (e.name == std::string_view(name).substr(0, brackets)) {
                message.kind.envelope = e.envelope;
                inside = &payload[e.member];
                if (inside->IsNull()) throw JsonError(name + " is empty");
            }
        // Skips the 4 characters "`1[[" and drops the closing "]]", 6 in all: "X`1[[A, B]]" has 11
        // characters with the mark at 1, which leaves 11 - 1 - 6 = 4, "A, B".
        auto argument = Split(std::string_view(name).substr(brackets + 4, name.size() - brackets - 6));
        message.untyped = argument.first == BaseName(message.kind.envelope);
        // An envelope that isn't in the table leaves the type null, so the message ends up as an
        // unknown class below.
        if (message.kind.envelope != Envelope::None)
            message.kind.type = Find(message.untyped ? Split((*inside)["$type"].String()) : argument);
    } else {
        message.kind.type = WireType::Find(name, assembly);
    }
    if (!message.kind.type) {
        foundation::LogWarning("[GameServer] a message of an unknown class: {}", name);
        return {};
    }
    message.body = message.kind.type->read(*inside);
    if (message.kind.envelope == Envelope::Request) {
        engine::ReadValue(payload["matchGuid"], message.matchGuid);
        engine::ReadValue(payload["requesterGuid"], message.requesterGuid);
    } else if (message.kind.envelope != Envelope::None && !message.Response()) {
        // After this check, an unpacked message in a General or Rejoin envelope has a non-null
        // Response().
        throw JsonError(message.kind.type->shortName + " is no response");
    }
    return message;
}

}  // namespace match
