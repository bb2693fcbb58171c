#include "engine/kernel/enums.h"

namespace engine::enums {

// "... [E = Colour, values = <(Colour)-1, Colour::Red, ...>]": members come with their names, other numbers as casts.
std::vector<Member> Parse(std::string_view signature) {
    std::vector<Member> members;
    std::string_view list = signature.substr(signature.rfind('<') + 1);
    list = list.substr(0, list.find('>'));
    for (int value = kFirst; !list.empty(); ++value) {
        std::string_view item = list.substr(0, list.find(','));
        list.remove_prefix(std::min(list.size(), item.size() + 2));
        if (item.find('(') == item.npos) members.push_back({value, std::string(item.substr(item.rfind(':') + 1))});
    }
    return members;
}

}  // namespace engine::enums
