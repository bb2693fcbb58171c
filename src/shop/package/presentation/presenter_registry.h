#pragma once
#include <map>
#include <typeindex>

#include "engine/kernel/task.h"
#include "shop/package/model/shop_package_model.h"

namespace shop {

class ShopPackageVornView;

/// Fills one part of a card from a few attributes of its package. One instance serves one card.
class Presenter : public engine::Object {
public:
    virtual engine::Task<> Present(PackagePtr model, ShopPackageVornView& view) = 0;
    /// Those that decide the card's layout run first, and the others wait for them.
    virtual bool DecidesLayout() const { return false; }
};

/// The presenters of each class of package, in order. It owns them and what they share; all of that ends with it.
class PresenterRegistry final : public engine::Object {
public:
    using Presenters = std::vector<engine::Ref<Presenter>>;

    template <class T> T& Keep(engine::Own<T> object) {
        T& kept = *object;
        owned_.push_back(std::move(object));
        return kept;
    }
    void Bind(std::type_index modelType, Presenter& presenter) { bindings_[modelType].push_back(&presenter); }
    /// Makes a presenter, keeps it and binds it.
    template <class P, class... A> P& Add(std::type_index modelType, A&&... arguments) {
        P& presenter = Keep(engine::Make<P>(std::forward<A>(arguments)...));
        Bind(modelType, presenter);
        return presenter;
    }
    /// Those of exactly that class; a base class's don't count.
    Presenters GetPresenters(std::type_index modelType) const {
        const auto found = bindings_.find(modelType);
        return found == bindings_.end() ? Presenters() : found->second;
    }

private:
    void OnRetire() override { owned_.clear(); }

    std::map<std::type_index, Presenters> bindings_;
    std::vector<engine::Own<engine::Object>> owned_;
};

struct PresenterRegistryFactory {
    virtual ~PresenterRegistryFactory() = default;
    /// New presenters for one card.
    virtual engine::Own<PresenterRegistry> Create(std::type_index modelType) = 0;
};

}  // namespace shop
