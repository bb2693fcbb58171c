/*
 * Registers itself as a service and as an event listener, and writes a log line at a fixed
 * interval once its routine is started. The start binds the loop in Check to mustCheck, and ending
 * that lifetime is how both a stop and a restart get rid of a running loop. Events change nothing
 * here; one kind is logged.
 */
#include "ui/loading/internet_connection_checker.h"

#include "foundation/util/log.h"

using foundation::LogInfo;

namespace ui {
namespace {

constexpr double kCheckIntervalSeconds = 60;

}  // namespace

const engine::TypeOf<InternetConnectionChecker> InternetConnectionChecker::type{
    "Features.LayerOne.InternetConnectionChecker", {}};

void InternetConnectionChecker::OnCreate() {
    LogInfo("[InternetConnectionChecker]: Registered successfully...");
    foundation::ServiceLocator::Register(this);
}

void InternetConnectionChecker::OnStart() {
    foundation::ServiceLocator::Find<foundation::EventManager>().Register(this);
}

void InternetConnectionChecker::StartCheckingRoutine() {
    LogInfo("[InternetConnectionChecker]: Will start checking the internet coroutine...");
    // Ends an earlier loop before the new one is bound, so that starting twice doesn't double the
    // log lines.
    mustCheck.End();
    auto check = Check();
    check.StopWith(mustCheck);
    WhileEnabled(check).Forget();
}

void InternetConnectionChecker::StopCheckingRoutione() { mustCheck.End(); }

engine::Task<> InternetConnectionChecker::Check() {
    // Has no exit of its own and depends on being stopped from outside. The first line comes at
    // once, the second after 60 seconds.
    while (true) {
        LogInfo("[InternetConnectionChecker]: Checking internet...");
        co_await engine::Seconds(kCheckIntervalSeconds);
    }
}

void InternetConnectionChecker::OnEvent(const foundation::GameEvent& event, engine::Object*) {
    if (event.As<foundation::MetaSceneWasLoaded>()) LogInfo("[InternetConnectionChecker]: MetaSceneWasLoaded");
}

}  // namespace ui
