/*
 * Reads and writes JSON text and gives access to the values. For reading, the library's parser
 * calls `Builder` for each token, and `Put` hangs each value into the innermost open container,
 * within limits on depth, memory and time. `Write` walks the finished value recursively. Objects
 * are plain vectors of pairs, so lookups search linearly, and only `Builder` keeps an index for
 * large ones.
 */
#include "engine/kernel/json.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/kernel/decode_budget.h"

namespace engine {
namespace {

// Lookups return a reference, so the null for a missing member has to outlive the call.
const Json null;
constexpr std::size_t kMaxDepth = 500;  // code that walks a deeper value would overflow the stack
constexpr std::size_t kIndexedFrom = 32;
// What a value takes in memory while its container grows.
constexpr std::size_t kItemBytes = 2 * sizeof(Json);
constexpr std::size_t kMemberBytes = 3 * sizeof(Json::Map::value_type);

// Builds our values from the library's parser, without its own document in between.
struct Builder : nlohmann::json_sax<nlohmann::json> {
    Json root;
    // Inside another decoder's budget this is part of it; otherwise the parse gets limits of its
    // own.
    const DecodeBudget budget;

    struct Container {
        // Points into the parent's vector. That holds because only the innermost open container
        // grows, so the parent can't move its items while this one is open.
        Json* value;
        std::map<std::string, std::size_t> positions;  // of a large object's members
    };
    std::vector<Container> open;
    std::string nextKey, fault;

    /// Like Json::Set, but without a linear search in large objects.
    static Json& SetMember(Container& object, const std::string& key, Json value) {
        auto& members = object.value->MutableMembers();
        if (members.size() < kIndexedFrom) return object.value->Set(key, std::move(value));
        // Catches up with members added since the last call: all 32 at the first use, then one at
        // a time. Comparing the sizes works because keys are unique in both.
        for (std::size_t i = object.positions.size(); i < members.size(); ++i)
            object.positions.emplace(members[i].first, i);
        auto known = object.positions.find(key);
        // For a repeated key the last value wins, but keeps the place of the first.
        if (known != object.positions.end()) return members[known->second].second = std::move(value);
        return members.emplace_back(key, std::move(value)).second;
    }

    bool Put(Json value, bool container = false) {
        // A 501st nested container may still open, but any value inside it fails.
        if (open.size() > kMaxDepth) {
            fault = "nested too deeply";
            return false;
        }
        const bool isMember = !open.empty() && open.back().value->IsMap();
        // Charged before the value is stored, so that the containers stop growing at the limit.
        if (!DecodeBudget::TryTake(isMember ? kMemberBytes : kItemBytes)) {
            fault = "too large";
            return false;
        }
        Json* put = open.empty()                  ? &(root = std::move(value))
                    : open.back().value->IsList() ? &open.back().value->Add(std::move(value))
                                                  : &SetMember(open.back(), nextKey, std::move(value));
        // Pushed only after storing, since the pointer has to be to the value in its final place.
        if (container) open.push_back({put});
        return true;
    }
    bool null() override { return Put(nullptr); }
    bool boolean(bool v) override { return Put(v); }
    bool number_integer(number_integer_t v) override { return Put(v); }
    bool number_unsigned(number_unsigned_t v) override {
        // The parser reports whole numbers without a minus sign here, so 7 becomes an integer,
        // while 9223372036854775808 is one too many for int64 and becomes a real number.
        return v > std::uint64_t(INT64_MAX) ? Put(double(v)) : Put(std::int64_t(v));
    }
    bool number_float(number_float_t v, const string_t&) override { return Put(v); }
    bool string(string_t& v) override { return Put(std::move(v)); }
    bool binary(binary_t&) override { return false; }
    bool start_object(std::size_t) override { return Put(Json::Object(), true); }
    bool key(string_t& v) override {
        nextKey = std::move(v);
        return true;
    }
    bool end_object() override {
        open.pop_back();
        return true;
    }
    bool start_array(std::size_t) override { return Put(Json::Array(), true); }
    bool end_array() override {
        open.pop_back();
        return true;
    }
    bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& e) override {
        fault = e.what();
        fault = fault.substr(0, fault.find("; last read"));  // what it quotes may be a credential
        return false;
    }
};

// The library writes texts and numbers; the structure is ours.
void Write(const Json& value, int indent, int depth, std::string& out) {
    auto line = [&](int at) {
        // A negative indent keeps all on one line; indent 2 at depth 3 gives a line break and six
        // spaces.
        if (indent >= 0) out += '\n' + std::string(std::size_t(indent * at), ' ');
    };
    auto text = [&](const std::string& s) {
        const auto isPlain = [](char c) { return c >= ' ' && c <= '~' && c != '"' && c != '\\'; };
        if (std::ranges::all_of(s, isPlain))  // as keys are: the library takes ten times as long
            out.append(1, '"').append(s).append(1, '"');
        else
            out += nlohmann::json(s).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
    };
    auto all = [&](char first, char last, auto& items, auto one) {
        out += first;
        bool any = false;
        for (auto& item : items) {
            // False for the first item only, so a comma goes before each of the others.
            if (std::exchange(any, true)) out += ',';
            line(depth + 1);
            one(item);
        }
        // An empty container stays closed up, as [] or {}.
        if (any) line(depth);
        out += last;
    };
    // IsInt has to come before IsNumber, which is true for integers too: as doubles, those beyond
    // 2^53 could lose digits. A real 1.0 is written as 1.0 and so reads back as a real; infinity
    // and NaN become null.
    if (value.IsNull())
        out += "null";
    else if (value.IsBool())
        out += value.Bool() ? "true" : "false";
    else if (value.IsInt())
        out += std::to_string(value.Int());
    else if (value.IsNumber())
        out += nlohmann::json(value.Number()).dump();
    else if (value.IsString())
        text(value.String());
    else if (value.IsList())
        all('[', ']', value.Items(), [&](auto& item) { Write(item, indent, depth + 1, out); });
    else
        all('{', '}', value.Members(), [&](auto& m) {
            text(m.first);
            out += indent >= 0 ? ": " : ":";
            Write(m.second, indent, depth + 1, out);
        });
}

}  // namespace

Json Json::Parse(std::string_view text) {
    Builder builder;
    // The whole text has to be one value: anything but white space after it is an error too.
    if (!nlohmann::json::sax_parse(text, &builder)) throw JsonError(builder.fault.empty() ? "not JSON" : builder.fault);
    return std::move(builder.root);
}

std::optional<Json> Json::TryParse(std::string_view text) {
    Builder builder;
    if (!nlohmann::json::sax_parse(text, &builder)) return std::nullopt;
    return std::move(builder.root);
}

std::string Json::Text(int indent) const {
    std::string out;
    Write(*this, indent, 0, out);
    return out;
}

std::int64_t Json::Int() const {
    // A real without a fraction passes, so 3.0 gives 3. Below 9e15, which is under 2^53, doubles
    // hold whole numbers exactly. 3.5, 1e16, infinity and NaN go on to `As`, which throws.
    if (auto* real = std::get_if<double>(&value_); real && std::trunc(*real) == *real && std::abs(*real) < 9e15)
        return std::int64_t(*real);
    return As<std::int64_t>("a whole number");
}

double Json::Number() const { return IsInt() ? double(std::get<std::int64_t>(value_)) : As<double>("a number"); }

const Json& Json::operator[](std::string_view key) const {
    if (IsMap())
        for (auto& [name, value] : Members())
            if (name == key) return value;
    return null;
}

bool Json::Has(std::string_view key) const {
    if (IsMap())
        for (auto& member : Members())
            if (member.first == key) return true;
    return false;
}

Json& Json::Set(std::string_view key, Json value) {
    if (IsNull()) value_ = Map();
    // Throws if this is neither null nor an object. The reference given back holds until the
    // object's members next move, as when another is added.
    Map& map = MutableMembers();
    for (auto& [name, old] : map)
        if (name == key) return old = std::move(value);
    return map.emplace_back(key, std::move(value)).second;
}

void Json::Remove(std::string_view key) {
    // Removes every member of that name, as an object built from a list may repeat one; other
    // kinds of value are left as they are.
    if (IsMap()) std::erase_if(MutableMembers(), [&](auto& m) { return m.first == key; });
}

Json& Json::Add(Json value) {
    if (IsNull()) value_ = List();
    return MutableItems().emplace_back(std::move(value));
}

std::string Json::Kind() const {
    // In the order of the variant's alternatives, whose index picks the name; the two have to
    // change together.
    static const char* const names[] = {"null",   "true or false", "a whole number", "a number",
                                        "a text", "a list",        "an object"};
    return names[value_.index()];
}

}  // namespace engine
