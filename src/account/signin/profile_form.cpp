#include "account/signin/profile_form.h"

#include "account/signin/login_signup_errors.h"
#include "foundation/analytics/micro_events.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "ui/rtl/input_checks.h"

namespace account {

std::optional<ProfileProblem> FindProfileProblem(const std::string& name, bool rulesAccepted) {
    using Errors = LoginSignupErrorMassages;
    using ui::InputFieldChecker;
    constexpr int kShortestName = 2;
    constexpr int kLongestName = 12;

    if (!rulesAccepted) return ProfileProblem{"RulesNotAccepted", Errors::confirmRules};
    if (name.empty()) return ProfileProblem{"NameEmpty", Errors::chooseUsername};
    const int length = InputFieldChecker::IsInputFieldLengthValid(name, kLongestName, kShortestName);
    if (length < 0) return ProfileProblem{"NameTooShort", Errors::chooseLongerUsername};
    if (length > 0) return ProfileProblem{"NameTooLong", Errors::chooseShorterUsername};
    if (!InputFieldChecker::IsNameValid(name))
        return ProfileProblem{"InvalidChars", Errors::profileNamePatternIncorrect};
    return std::nullopt;
}

void ReportSignupCoins() {
    auto& wallet = foundation::ServiceLocator::Find<inventory::WalletCurrencyRetrieverService>();
    const auto coins = wallet.RetrieveCurrencyWithReadAccess("coin");
    if (!coins) return;
    foundation::Raise(analytics::ResourceChangedEvent(analytics::ResourceFlow::Source,
                                                      analytics::ResourceCurrencyType::Coin, float(coins->amount),
                                                      "Sign-up", "Sign-up"));
}

}  // namespace account
