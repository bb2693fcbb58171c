#pragma once
#include <concepts>
#include <memory>
#include <utility>
#include <vector>

namespace shop {

/// An ordered list of attributes, which are plain structs that derive from `Marker` and are looked up by their class.
///
///     package.Add(ShopPackageIdAttribute{.Id = 7});
///     if (auto* id = package.GetAttribute<ShopPackageIdAttribute>()) Buy(id->Id);
template <class Marker> class AttributeBag {
public:
    AttributeBag() = default;
    template <std::derived_from<Marker>... T> explicit AttributeBag(T... attributes) {
        (Add(std::move(attributes)), ...);
    }

    /// Appends an attribute. The returned reference stays valid as long as the bag holds it.
    template <std::derived_from<Marker> T> T& Add(T attribute) {
        auto entry = std::make_unique<EntryOf<T>>(std::move(attribute));
        T& added = *entry;
        attributes_.push_back(std::move(entry));
        return added;
    }

    /// The first attribute that is a T or derives from T, or null.
    template <std::derived_from<Marker> T> T* GetAttribute() { return Find<T>(); }
    template <std::derived_from<Marker> T> const T* GetAttribute() const { return Find<T>(); }
    template <std::derived_from<Marker> T> bool HasAttribute() const { return Find<T>() != nullptr; }

    /// Every attribute that is a T, in order.
    template <std::derived_from<Marker> T = Marker> std::vector<const T*> GetAllAttributes() const {
        std::vector<const T*> all;
        for (auto& entry : attributes_)
            if (auto* attribute = dynamic_cast<const T*>(entry.get())) all.push_back(attribute);
        return all;
    }

private:
    /// The entry brings the run-time type, so that the attributes can stay aggregates.
    struct Entry {
        virtual ~Entry() = default;
    };
    template <class T> struct EntryOf final : Entry, T {
        explicit EntryOf(T attribute) : T(std::move(attribute)) {}
    };

    template <class T> T* Find() const {
        for (auto& entry : attributes_)
            if (auto* attribute = dynamic_cast<T*>(entry.get())) return attribute;
        return nullptr;
    }

    std::vector<std::unique_ptr<Entry>> attributes_;
};

}  // namespace shop
