#pragma once
#include "foundation/application/application_meta_data_container.h"
#include "net/http/main_server_request.h"

namespace net {

/// A message to the studio, with a description of the device. The sender reports a failure itself.
struct FeedbackRequest : Request<> {
    explicit FeedbackRequest(const std::string& message) : Request(POST, "/api/player/feedback/") {
        const std::string device = foundation::ApplicationMetaDataUtilities::GetDeviceInfoAsRawString();
        Body().Set("description", device + "\n~~~\n" + message);
        SetHandleError(false);
    }
};

}  // namespace net
