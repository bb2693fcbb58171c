#pragma once

namespace match::names {

// Where the classes of the contract live, as both sides name them on the wire.
constexpr const char* kFrameworks = "Frameworks.Contract";
constexpr const char* kRules = "GameRules.Application.Contract";
constexpr const char* kAdapters = "InterfaceAdapters.Contract";

constexpr const char* kAnyResponse = "GameRules.Application.Contract.Boundary.Output.Response";
constexpr const char* kAnyRequest = "GameRules.Application.Contract.Boundary.Input.Requests.Request";
constexpr const char* kRequests = "GameRules.Application.Contract.Boundary.Input.Requests";
constexpr const char* kResponses = "GameRules.Application.Contract.Boundary.Output.Responses";
constexpr const char* kCommands = "GameRules.Application.Contract.Boundary.Output.Commands";
constexpr const char* kRoles = "GameRules.Application.Contract.Boundary.Output.Responses.Roles";
constexpr const char* kCards = "GameRules.Application.Contract.Boundary.Output.Responses.LastMoveCard";

constexpr const char* kGeneralResponse = "InterfaceAdapters.Contract.GameResponse.GeneralResponseModel";
constexpr const char* kRejoinResponse = "InterfaceAdapters.Contract.GameResponse.RejoinResponseModel";
constexpr const char* kGeneralRequest = "InterfaceAdapters.Contract.GameRequest.GeneralGameRequestModel";
constexpr const char* kChatRoom = "InterfaceAdapters.Contract.ChatRoom.Interfaces";
// Nobody has told these two; a server that says otherwise is right.
constexpr const char* kSession = "InterfaceAdapters.Contract.Shared";
constexpr const char* kHealth = "Frameworks.Contract";

}  // namespace match::names
