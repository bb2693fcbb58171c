#pragma once
#include <typeindex>
#include <unordered_map>

#include "engine/kernel/log.h"
#include "engine/kernel/record.h"
#include "foundation/services/service_locator.h"

namespace foundation {

/// Gives a T the values that the build has for it.
template <class T> struct Configurer {
    virtual ~Configurer() = default;
    virtual void Configure(T& entity) = 0;
};

/// Brings the build's settings to the services. The list of configurers is registered before any service is made; each
/// service then asks for its values in its constructor:
///
///     manager.Register<ServerConnection>(std::make_shared<FileConfigurer<ServerConnection>>("server_connection"));
///     ServerConnection::ServerConnection() { ServiceLocator::Find<ConfigurationManager>().Configure(*this); }
class ConfigurationManager final : public engine::Object, public Service {
public:
    /// Takes the place of an earlier one for the same type.
    template <class T> void Register(std::shared_ptr<Configurer<T>> configurer) {
        configurers_[typeid(T)] = std::move(configurer);
    }
    template <class T> std::shared_ptr<Configurer<T>> FindConfigurer() const {
        auto found = configurers_.find(typeid(T));
        return found == configurers_.end() ? nullptr : std::static_pointer_cast<Configurer<T>>(found->second);
    }
    template <class T> bool Contains() const { return configurers_.contains(typeid(T)); }
    template <class T> std::shared_ptr<Configurer<T>> RemoveConfigurer() {
        auto removed = FindConfigurer<T>();
        configurers_.erase(typeid(T));
        return removed;
    }
    /// Throws when nothing is registered for the type: a fault of the build.
    template <class T> void Configure(T& target) const {
        auto configurer = FindConfigurer<T>();
        if (!configurer) throw std::runtime_error("nothing configures " + engine::TypeName(typeid(T)));
        configurer->Configure(target);
    }

private:
    std::unordered_map<std::type_index, std::shared_ptr<void>> configurers_;
};

/// The JSON of configuration/NAME.json among the resources.
engine::Json ConfigurationFile(const std::string& name);

/// Reads the values from a file of the build. T names its members in Fields, as records do.
template <class T> class FileConfigurer final : public Configurer<T> {
public:
    explicit FileConfigurer(std::string name) : name_(std::move(name)) {}
    void Configure(T& entity) override {
        engine::Json json = ConfigurationFile(name_);
        engine::RecordReader reader(json);
        entity.Fields(reader);
    }

private:
    std::string name_;
};

/// Several configurers in a row; the first failure ends it.
template <class T> class CompositeConfigurer final : public Configurer<T> {
public:
    void AddConfigurer(std::shared_ptr<Configurer<T>> configurer) { configurers_.push_back(std::move(configurer)); }
    void Configure(T& entity) override {
        for (auto& configurer : configurers_)
            configurer->Configure(entity);
    }

private:
    std::vector<std::shared_ptr<Configurer<T>>> configurers_;
};

/// Actions in a row; one that fails is logged, and the others run.
template <class T> class DynamicConfigurer final : public Configurer<T> {
public:
    void AddConfigAction(std::function<void(T&)> action) { actions_.push_back(std::move(action)); }
    void Configure(T& entity) override {
        for (std::size_t i = 0; i < actions_.size(); ++i) {
            try {
                actions_[i](entity);
            } catch (const std::exception& e) {
                engine::errorLog(fmt::format("Error executing config command {} on {} \n Reason: {}", i,
                                             engine::TypeName(typeid(T)), e.what()));
            }
        }
    }

private:
    std::vector<std::function<void(T&)>> actions_;
};

}  // namespace foundation
