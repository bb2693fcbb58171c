/*
 * Keeps the process-wide list of component classes and answers lookups of classes, fields and
 * operations by name. Each Type adds itself to the list when constructed, and Find builds its name
 * index from that list on demand. Field and operation lookups start at the class itself and climb
 * its bases. RunOperation ties this together: it walks from a node towards the root and runs the
 * first operation that matches a text.
 */
#include "engine/kernel/type.h"

#include "engine/kernel/argument_operations.h"

namespace engine {
namespace {
std::vector<const Type*>& Registry() {
    // A local static exists from the first call on, so Type objects that are globals in other
    // source files can register in whatever order they are initialised.
    static std::vector<const Type*> all;
    return all;
}
}  // namespace

Type::Type(const char* name, Component& (*add)(Node&), std::initializer_list<Part> parts) : fullName(name), add(add) {
    for (auto& part : parts) {
        if (part.base) base = part.base;
        if (part.field) fields.push_back(part.field);
        if (part.operation.name) operations.push_back(part.operation);
    }
    // Only the address is kept, so a Type must stay in place for as long as lookups happen.
    Registry().push_back(this);
}

const std::vector<const Type*>& Type::All() { return Registry(); }

const Type* Type::Find(std::string_view name) {
    static std::map<std::string, const Type*, std::less<>> byName;
    static std::size_t known = 0;
    // Classes may register after a first lookup, so a changed count rebuilds the index.
    if (known != Registry().size()) {
        known = Registry().size();
        byName.clear();
        for (auto* type : Registry())
            if (auto [at, added] = byName.emplace(type->ShortName(), type); !added) at->second = nullptr;  // ambiguous
        // Full names go in last and overwrite, so a class without a dot in its name is still found
        // when others share that short name.
        for (auto* type : Registry())
            byName[type->fullName] = type;
    }
    auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

std::vector<const Type*> Type::FindAll(std::string_view shortName) {
    std::vector<const Type*> found;
    for (auto* type : Registry())
        if (type->ShortName() == shortName) found.push_back(type);
    return found;
}

// The class's own fields come first, so one that reuses a base's name hides it here, while
// AllFields lists both.
const FieldInfo* Type::FindField(std::string_view field) const {
    for (auto& f : fields)
        if (f->name == field) return f.get();
    return base ? base->FindField(field) : nullptr;
}

const OperationInfo* Type::FindOperation(std::string_view operation) const {
    for (auto& o : operations)
        if (o.name == operation) return &o;
    return base ? base->FindOperation(operation) : nullptr;
}

std::vector<const FieldInfo*> Type::AllFields() const {
    std::vector<const FieldInfo*> all = base ? base->AllFields() : std::vector<const FieldInfo*>();
    for (auto& f : fields)
        all.push_back(f.get());
    return all;
}

// The target must be an instance of this class, because the stored member pointer was cast down to
// Component.
void Type::Run(Component& target, std::string_view operation) const {
    auto* found = FindOperation(operation);
    if (!found) throw std::runtime_error(fullName + " has no operation '" + std::string(operation) + "'");
    (target.*found->run)();
}

void RunOperation(Node& from, std::string_view operation) {
    const std::string_view called = operation.substr(0, operation.find('('));
    // "Popup_Confirm.Close(3)" gives the class "Popup_Confirm", the name "Close" and the argument
    // "3". "Close()" counts as having an argument too, an empty one.
    const bool hasArgument = called.size() < operation.size() && operation.ends_with(')');
    const std::string argument(hasArgument ? operation.substr(called.size() + 1, operation.size() - called.size() - 2)
                                           : "");
    const std::size_t dot = called.rfind('.');
    const std::string_view className = dot == called.npos ? "" : called.substr(0, dot);
    // Without a dot, npos + 1 wraps to 0 and the whole text is the name.
    const std::string_view name = called.substr(dot + 1);
    auto isNamedClass = [&](const Type* type) {
        // Climbing the bases lets a derived component answer to its base's name.
        for (; type; type = type->base)
            if (type->fullName == className || type->ShortName() == className) return true;
        return false;
    };
    for (Node* node = &from; node; node = node->Parent())
        for (auto& component : node->Components()) {
            const Type* type = component->GetType();
            if (!type || !(className.empty() || isNamedClass(type))) continue;
            if (hasArgument) {
                auto* operations = dynamic_cast<ArgumentOperations*>(component.get());
                // A false result means not handled, and the search goes on.
                if (operations && operations->RunWith(name, argument)) return;
            } else if (type->FindOperation(name)) {
                return type->Run(*component, name);
            }
        }
    throw std::runtime_error("nothing at or above '" + from.Path() + "' has an operation '" + std::string(operation) +
                             "'");
}

void Read(const Json& from, Vec2& to, Node&) { to = {from[0].Number(), from[1].Number()}; }

}  // namespace engine
