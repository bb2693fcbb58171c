#pragma once
#include "engine/kernel/enums.h"
#include "engine/kernel/strings.h"
#include "match/core/entry/match_objects.h"
#include "match/transport/contract/types.h"
#include "match/transport/registry/presenter_registry.h"

namespace match {

/// What the match's options in the development console share. An option makes up a message and plays it to the running
/// match, as if the server had sent it.
struct DevTool {
    static constexpr double kTurnSeconds = 10;

    template <class T> static void Play(T response) {
        PresenterRegistry::InvokePresenters(GeneralResponseModel<T>{std::move(response)});
    }
    template <class T> static void Replay(T response) {
        PresenterRegistry::InvokePresenters(RejoinResponseModel<T>{std::move(response)});
    }
    template <class T> static void PlayEmpty() { Play(T()); }

    /// A feature of the running match. Throws when there is none.
    template <class T> static T& Running() {
        if (T* feature = MatchObjects::TryFind<T>()) return *feature;
        throw std::runtime_error("no running match has a " + engine::TypeName(typeid(T)) +
                                 "; 'Match: Open Without A Server' starts one");
    }

    /// The match's clock, so many seconds from now.
    static DateTime In(double seconds);
    /// A turn that begins now. Without `next`, the next seat's follows.
    static PlayerTurnDto Turn(int seat, double seconds, std::optional<int> next = {});

    // What was typed into the console. These throw std::invalid_argument for what they can't read.
    /// "1, 2,,3" is 1, 2, 3.
    static std::vector<int> Ids(const std::string& text);
    /// By the member's name, in any case.
    template <class E> static E Named(const std::string& text) {
        for (E member : engine::EnumAll<E>())
            if (engine::EqualsIgnoringCase(engine::EnumName(member), engine::Trimmed(text))) return member;
        throw std::invalid_argument("'" + text + "' is no " + engine::TypeName(typeid(E)));
    }
    /// "Doctor" or "DoctorRoleType".
    static RoleType Role(const std::string& text);
};

}  // namespace match
