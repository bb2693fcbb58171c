#include "engine/kernel/object.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <exception>

#include "engine/kernel/census.h"

namespace engine {
namespace {
std::vector<std::uint32_t> freeSlots;
std::vector<Object*> buried;
}  // namespace

constinit std::vector<std::uint32_t> LifeMark::generations;

std::size_t LivingObjects() { return LifeMark::generations.size() - freeSlots.size(); }

std::string TypeName(const std::type_info& type) {
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                     &std::free);
    return name ? name.get() : type.name();
}

NullReference::NullReference(const std::type_info& type)
    : std::runtime_error("used a " + TypeName(type) + " that is null or destroyed") {}

Object::Object() { Revive(); }

void Object::Revive() {
    auto& generations = LifeMark::generations;
    if (freeSlots.empty()) {
        freeSlots.push_back(std::uint32_t(generations.size()));
        generations.push_back(1);
    }
    life_ = {freeSlots.back(), generations[freeSlots.back()]};
    freeSlots.pop_back();
}

Object::~Object() {
    if (std::uncaught_exceptions() > 0) Retire();  // a constructor failed
    if (!Alive()) return;
    std::fputs("engine: an object was destroyed that was not made with engine::Make\n", stderr);
    std::abort();
}

void Object::Retire() {
    if (!Alive()) return;
    ++LifeMark::generations[life_.slot];
    freeSlots.push_back(life_.slot);
    for (auto& d : std::exchange(dependents_, {}))
        if (d.life.Alive()) d.object->Retire();
    OnRetire();
}

void Object::AddDependent(Object& other) {
    if (!Alive()) return other.Retire();
    AddPruned(dependents_, {&other, other.Life()}, [](auto& d) { return d.life.Alive(); });
}

void Bury::Push(Object& object) {
    object.Retire();
    buried.push_back(&object);
}

void FreeBuried() {
    while (!buried.empty())  // freeing an object may bury the ones it owned
        for (Object* object : std::exchange(buried, {}))
            object->Free();
}

}  // namespace engine
