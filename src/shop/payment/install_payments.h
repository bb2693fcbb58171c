#pragma once
#include <string>

namespace shop::payment {

/// Registers the PaymentSystem and builds everything behind it.
void InstallPayments();

/// For the development console and for tests: money is paid through the MarketType of this name from now on.
void PayThrough(std::string market);

}  // namespace shop::payment
