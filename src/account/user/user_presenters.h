#pragma once
#include "account/user/user_model.h"
#include "engine/view/graphics.h"

namespace account {

/// Shows one thing about a player, such as the name. A template puts it in its place; Player_Row.json has them all.
class UserPresenter : public engine::Component {
public:
    /// False when there is nothing to show of this player.
    virtual bool Present(const UserModel& user) = 0;
};

struct UserPresenterBuilder {
    /// Shows the player in all presenters at and below a node, and hides those that have nothing to show: the way for
    /// rows of lists, popups and whatever else shows somebody.
    static void BuildPresentersForUserAttributes(engine::Node& view, const UserModel& user);
};

/// Makes the presenters at and below its node show the signed-in player, always as they are now.
class MetaUserPresenter final : public engine::Component {
public:
    static const engine::TypeOf<MetaUserPresenter> type;
    void OnEnable() override;
};
using UserPresenterUpdater = MetaUserPresenter;

class UserAvatarPresenter final : public UserPresenter {
public:
    static const engine::TypeOf<UserAvatarPresenter> type;
    bool Present(const UserModel& user) override;

private:
    engine::Ref<engine::Image> avatarImage;
};

class UserNamePresenter final : public UserPresenter {
public:
    static const engine::TypeOf<UserNamePresenter> type;
    bool Present(const UserModel& user) override;

private:
    engine::Ref<engine::Label> nameText;  // golden, if the player has a theme
};

/// The plate behind the name. It shows as its template draws it.
class UserPlatePresenter final : public UserPresenter {
public:
    static const engine::TypeOf<UserPlatePresenter> type;
    bool Present(const UserModel& user) override { return user.cosmetic.has_value(); }
};

class UserCupPresenter final : public UserPresenter {
public:
    static const engine::TypeOf<UserCupPresenter> type;
    bool Present(const UserModel& user) override;

private:
    engine::Ref<engine::Label> text;
};

/// The clan's tag, with the crown of its leader.
class UserTagPresenter final : public UserPresenter {
public:
    static const engine::TypeOf<UserTagPresenter> type;
    bool Present(const UserModel& user) override;

private:
    engine::Ref<engine::Label> tagNameText;
    engine::Ref<engine::Image> topAssetImage;
};

}  // namespace account
