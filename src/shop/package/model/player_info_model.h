#pragma once
#include <string>

namespace shop {

/// The sender or the recipient of a gift.
struct PlayerInfoModel {
    int PlayerId = 0;             // on the main server
    std::string PlayerZolvaneId;  // the public id
    std::string PlayerName;
    std::string AvatarSlug;
};

}  // namespace shop
