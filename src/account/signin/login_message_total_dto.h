/*
 * Holds the texts of the account flows as nested records: the total has one set for linking and
 * one for switching, and each set covers choosing a channel, entering the address or number, and
 * entering the code.
 */
#pragma once
#include "engine/kernel/record.h"

namespace account {

struct ChooseBetweenEmailOrMobileMessage {
    std::string title, message, emailButtonText, mobileButtonText;
    // FIELDS repeats the members by name, here and in the records below, so a member that is
    // added, renamed or removed must be changed in both places.
    FIELDS(title, message, emailButtonText, mobileButtonText)
};

struct EnterInputMessage {
    std::string title, placeHolderMessage, message, buttonText;
    FIELDS(title, placeHolderMessage, message, buttonText)
};

struct EnterOtpMessage {
    std::string title, placeHolderMessage, message, confirmButtonText, resendButtonText;
    FIELDS(title, placeHolderMessage, message, confirmButtonText, resendButtonText)
};

/// The texts of one flow's three steps.
struct LoginFlowMessage {
    ChooseBetweenEmailOrMobileMessage chooseBetweenEmailOrMobileMessage;
    EnterInputMessage enterInputMessage;
    EnterOtpMessage enterOtpMessage;
    FIELDS(chooseBetweenEmailOrMobileMessage, enterInputMessage, enterOtpMessage)
};

/// Texts for linking an account and for switching to another.
struct LoginMessageTotalDto {
    LoginFlowMessage syncFlowMessage, changeFlowMessage;
    FIELDS(syncFlowMessage, changeFlowMessage)
};

}  // namespace account
