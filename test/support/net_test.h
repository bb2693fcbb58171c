#pragma once
#include "foundation/data/data_manager.h"
#include "foundation/services/event_manager.h"
#include "net/address/server_connection_configurer.h"
#include "test/support/fake_http.h"
#include "test/support/game_test.h"

namespace test {

/// A signed-in player and a main server that answers by script: what tests of requests need.
class NetTest : public GameTest {
protected:
    NetTest() {
        foundation::ServiceLocator::Init();
        auto& settings = foundation::ServiceLocator::Register(engine::Make<foundation::ConfigurationManager>());
        settings.Register<net::VornServerConnectionManager>(
            std::make_shared<net::ServerConnectionConfigurer>("https://main.example"));
        foundation::ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
        foundation::ServiceLocator::Register(engine::Make<foundation::DataManager>());
        connection = &foundation::ServiceLocator::Register(engine::Make<net::VornServerConnectionManager>());
        foundation::SetData<foundation::AccessToken>("access-1");
    }
    /// Lets time go by until the task is done, and gives its result.
    template <class T> T Await(const engine::Task<T>& task, double seconds = 30) {
        if (!RunUntil([&] { return task.Done(); }, seconds))
            throw std::runtime_error(fmt::format("the task is not done after {} s", seconds));
        return task.await_resume();
    }

    FakeHttp http;
    net::VornServerConnectionManager* connection;
};

}  // namespace test
