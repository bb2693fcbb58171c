// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/node.h"

namespace foundation {

/// A feature that sets itself up without being named in any Install(). It declares itself in its source file:
///
///     const MetaFeatureClass<Weather> kWeather;
struct MetaFeature {
    virtual ~MetaFeature() = default;
    virtual void Initialize() = 0;
};

/// Lists a class of features for as long as it exists.
class MetaFeatureDeclaration {
public:
    using Factory = std::unique_ptr<MetaFeature> (*)();
    explicit MetaFeatureDeclaration(Factory factory) : create(factory) { All().push_back(this); }
    MetaFeatureDeclaration(const MetaFeatureDeclaration&) = delete;
    ~MetaFeatureDeclaration() { std::erase(All(), this); }
    static std::vector<const MetaFeatureDeclaration*>& All();

    const Factory create;
};

template <class T> struct MetaFeatureClass : MetaFeatureDeclaration {
    MetaFeatureClass()
        : MetaFeatureDeclaration([]() -> std::unique_ptr<MetaFeature> { return std::make_unique<T>(); }) {}
};

/// Owns features, in the order of their registration.
class FeatureRegistry {
public:
    void Register(std::unique_ptr<MetaFeature> feature) { _features.push_back(std::move(feature)); }
    const std::vector<std::unique_ptr<MetaFeature>>& GetAll() const { return _features; }

private:
    std::vector<std::unique_ptr<MetaFeature>> _features;
};

struct MetaFeatureInitializer {
    virtual ~MetaFeatureInitializer() = default;
    virtual void InitializeAllFeatures() = 0;
};

/// Makes and initialises each declared feature in turn. A failure ends the pass.
struct MetaFeatureInitializerImplementation final : MetaFeatureInitializer {
    void InitializeAllFeatures() override;
    FeatureRegistry features;
};

/// Runs that pass when it is created, and keeps the features alive.
class FeaturesInitializerMain final : public engine::Component {
public:
    void OnCreate() override;

private:
    MetaFeatureInitializerImplementation initializer_;
};

}  // namespace foundation
