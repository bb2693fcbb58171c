#pragma once
#include "foundation/services/event_container.h"

// What the doctor did in a night, for whoever reads the EventContainer.
namespace hosted {

struct DoctorSave : foundation::UserActionEvents {
    DoctorSave(bool usedAbility, bool isSixthSensed, int doctorTarget, int killTarget, std::vector<int> vavuzIds)
        : UsedAbility(usedAbility),
          IsSixthSensed(isSixthSensed),
          DoctorTarget(doctorTarget),
          KillTarget(killTarget),
          VavuzIds(std::move(vavuzIds)) {}
    bool UsedAbility, IsSixthSensed;
    int DoctorTarget, KillTarget;
    std::vector<int> VavuzIds;
};
struct DoctorNotUsingAbility : foundation::UserActionEvents {};
struct DoctorUsedAbility : foundation::UserActionEvents {};
struct DoctorSuccessfulHeal : foundation::UserActionEvents {};
struct DoctorFailedHeal : foundation::UserActionEvents {};
struct DoctorHealVavuz : foundation::UserActionEvents {};
// Samples, to try the container with.
struct UserActionTest : foundation::UserActionEvents {};
struct EventTest : foundation::IEvent {};

}  // namespace hosted
