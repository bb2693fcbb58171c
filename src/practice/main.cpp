/*
 * Runs the practice server as a program of its own until a signal stops it. The command line
 * becomes the server's options, the server is built from them, and its address is printed and, if
 * asked for, written to a file. The main thread then only waits for the signal. Errors on the way
 * are exceptions, which end in main's handler with the help text and exit code 1.
 */
#include <csignal>
#include <cstdio>
#include <fstream>
#include <iostream>

#include "engine/kernel/resources.h"
#include "practice/server.h"

namespace {

// Goes to stdout for --help and to stderr after an error. An option added to ParseOptions needs
// its line here.
constexpr const char* kHelp = R"(Plays the game's servers on this machine.
  --port N, --match-port N   ports of 127.0.0.1; 0 (the default) takes any free one
  --address-file FILE        writes the address there once all is ready
  --data FOLDER              keeps the players there; without it they are forgotten at the end
  --config FOLDER            files that hide those of resources/practice
  --plenty                   a world with more of everything: long names, many prizes, long lists
  --fail "CALL = FAULT"      makes a call go wrong, as in "GET /api/player/{id}/ = 503 maintenance_mode", "... = late 5",
                             "... = garbage", "... = drop" or "... = answer BODY"; "*" means every call, "x2" behind
                             the fault for two times
  --quiet                    no line for each request
)";

practice::Server::Options ParseOptions(const std::vector<std::string>& words, std::string& addressFile) {
    practice::Server::Options options{.log = true};
    for (std::size_t i = 0; i < words.size(); ++i) {
        auto& word = words[i];
        if (word == "--quiet") {
            options.log = false;
            continue;
        }
        if (word == "--plenty") {
            options.plenty = true;
            continue;
        }
        // Options from here on take the next word as their value, so the last word can't be one.
        if (i + 1 == words.size()) throw std::invalid_argument("'" + word + "' is no option, or lacks its value");
        const std::string& value = words[++i];
        // For --fail, the first " = " splits the value: "GET /a = late 5" sets the fault "late 5"
        // for "GET /a".
        if (word == "--port")
            options.port = std::stoi(value);
        else if (word == "--match-port")
            options.matchPort = std::stoi(value);
        else if (word == "--address-file")
            addressFile = value;
        else if (word == "--data")
            options.data = value;
        else if (word == "--config")
            options.config = value;
        else if (auto equals = value.find(" = "); word == "--fail" && equals != value.npos)
            options.faults[value.substr(0, equals)] = practice::Fault::Parse(value.substr(equals + 3));
        else
            throw std::invalid_argument("'" + word + " " + value + "' is no option");
    }
    return options;
}

}  // namespace

int main(int count, char** words) try {
    std::vector<std::string> rest(words + 1, words + count);
    // Counts only as the sole word, since ParseOptions doesn't know it.
    if (rest == std::vector<std::string>{"--help"}) {
        std::fputs(kHelp, stdout);
        return 0;
    }
    std::string addressFile;
    auto options = ParseOptions(rest, addressFile);
    engine::Resources::AddRootsBesideProgram();

    sigset_t stopSignals;  // blocked before any thread starts, then awaited here
    sigemptyset(&stopSignals);
    for (int signal : {SIGINT, SIGTERM, SIGHUP})
        sigaddset(&stopSignals, signal);
    // Threads inherit this mask, so a stop signal stays pending for sigwait instead of ending the
    // process at once.
    sigprocmask(SIG_BLOCK, &stopSignals, nullptr);
    // Writing to a connection the client has closed then gives an error instead of ending the
    // process.
    std::signal(SIGPIPE, SIG_IGN);

    practice::Server server(options);
    std::printf("practice server on %s, matches on port %d\n", server.Address().c_str(), server.MatchPort());
    // Output to a pipe is buffered, and a program that waits for this line would not see it.
    std::fflush(stdout);
    if (!addressFile.empty()) std::ofstream(addressFile) << server.Address();
    int signal = 0;
    // After the signal, main returns 0 and the server's destructor runs.
    sigwait(&stopSignals, &signal);
} catch (const std::exception& error) {
    std::cerr << "practice server: " << error.what() << "\n" << kHelp;
    return 1;
}
