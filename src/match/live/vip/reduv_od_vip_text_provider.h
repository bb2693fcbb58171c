#pragma once
#include "match/transport/contract/spectators.h"

namespace match {

/// The texts of tagging: the server's where it has one, else the built-in ones.
struct ReduvOdVipTextProvider {
    static std::string ButtonLabel() { return Text("button_label"); }
    static std::string PopupTitle() { return Text("popup_title"); }
    static std::string PopupBody() { return Text("popup_body"); }
    static std::string RefusalToast(CannotTagMatchAsVipReason reason);
    static std::string NotifyOthersTagged(int playerNumber, const std::string& playerName);
    static std::string NotifySelfTagged() { return Text("notify_self_tagged"); }

private:
    static std::string Text(const std::string& key);
};

}  // namespace match
