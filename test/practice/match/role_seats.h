#pragma once

namespace practice {

/// In these tests everybody sits in the order of kRoles.
constexpr int GodFather = 0, Lecter = 1, Normal = 2, Citizen = 3, Detective = 4, Doctor = 5, Psychiatrist = 6,
              DieHard = 7, Mayor = 8, Professional = 9;

}  // namespace practice
