#include "practice/fault.h"

#include <sstream>
#include <stdexcept>

namespace practice {

Fault Fault::Parse(const std::string& text) {
    Fault fault;
    std::istringstream words(text);
    std::string word;
    while (words >> word) {
        bool number = word.find_first_not_of("0123456789") == word.npos;
        if (word == "garbage") fault.garbage = true;
        else if (word == "drop") fault.drop = true;
        else if (word == "late" && words >> fault.late) continue;
        else if (word.size() > 1 && word[0] == 'x' && word.find_first_not_of("0123456789", 1) == word.npos) fault.times = std::stoi(word.substr(1));
        else if (number && word.size() == 3 && !fault.status) fault.status = std::stoi(word);
        else if (fault.status && fault.code.empty()) fault.code = word;
        else if (fault.status) fault.detail += (fault.detail.empty() ? "" : " ") + word;
        else throw std::invalid_argument("'" + text + "' is no fault: write \"503 maintenance_mode\", \"late 5\", \"garbage\" or \"drop\"");
    }
    return fault;
}

}  // namespace practice
