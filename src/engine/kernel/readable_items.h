#pragma once
#include "engine/kernel/log.h"
#include "engine/kernel/record.h"

namespace engine {

/// A list whose odd items cost no more than themselves: one that can't be read is left out, and logged.
///
///     struct ShelfRequest : net::Request<engine::ReadableItems<Package>> { ... };
template <class T> struct ReadableItems : std::vector<T> {
    using std::vector<T>::vector;
};

template <class T> struct JsonForm<ReadableItems<T>> {
    static void Read(const Json& from, ReadableItems<T>& to) {
        to.clear();
        for (const Json& item : from.Items()) {
            try {
                to.push_back(FromJson<T>(item));
            } catch (const JsonError& error) {
                errorLog(std::string("an item of a list was left out: ") + error.what());
            }
        }
    }
    static Json Write(const ReadableItems<T>& from) { return ToJson<std::vector<T>>(from); }
};

}  // namespace engine
