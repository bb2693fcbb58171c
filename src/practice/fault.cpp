/*
 * Turns the text of an injected fault into a Fault, word by word.
 */
#include "practice/fault.h"

#include <sstream>
#include <stdexcept>

#include "engine/kernel/strings.h"

namespace practice {

Fault Fault::Parse(const std::string& text) {
    Fault fault;
    std::istringstream words(text);
    std::string word;
    // The first branch that fits takes the word, so their order matters. In "401 token_not_valid
    // access x2", 401 becomes the status, the next word the code and "access" the detail, while
    // "x2" is caught earlier and sets times to 2. Further plain words join the detail, separated
    // by spaces.
    while (words >> word) {
        if (word == "garbage")
            fault.garbage = true;
        else if (word == "drop")
            fault.drop = true;
        else if (word == "answer" && !fault.status)
            std::getline(words >> std::ws, fault.answer);
        else if (word == "late" && words >> fault.late)
            continue;
        else if (word[0] == 'x' && engine::IsDigits(word.substr(1)))
            fault.times = std::stoi(word.substr(1));
        else if (engine::IsDigits(word) && word.size() == 3 && !fault.status)
            fault.status = std::stoi(word);
        else if (fault.status && fault.code.empty())
            fault.code = word;
        else if (fault.status)
            fault.detail += (fault.detail.empty() ? "" : " ") + word;
        else
            throw std::invalid_argument(
                "'" + text + "' is no fault: write \"503 maintenance_mode\", \"late 5\", \"garbage\" or \"drop\"");
    }
    return fault;
}

}  // namespace practice
