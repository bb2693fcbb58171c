#pragma once

namespace foundation {

/// The roles of a hosted match. The numbers travel in commands and chat messages.
enum class RoleList {
    Mayor,
    NormalVavuz,
    DrLecter,
    Godfather,
    DieHard,
    NormalCitizen,
    Doctor,
    Detective,
    Professional,
    Psychiatrist,
    Joker,
    Seller,
    TempVavuz,
    Default,
    God,
};

}  // namespace foundation
