#pragma once
#include "engine/kernel/record.h"

namespace matchside {

/// The server may use numbers that have no name here.
enum class ReportCode {
    Default = -1,
    InappropriateName = 0,
    LeaveGame = 1,
    Insult = 2,
    WrongAge = 3,
    Toxic = 4,
    RoleExpose = 6,
    UnfairJudgement = 11
};

struct Punishmentlevels {
    int level = 0;
    std::string block_duration;  // "05:30:00", or with days "2 12:00:00"
    FIELDS(level, block_duration)
};

struct ReportReasonDataModel {
    int id = 0;
    std::vector<Punishmentlevels> punishmentlevel;  // for the first offence, the second and so on
    std::string title, description, relatedPunishment;
    ReportCode code{};
    bool canSelect = true;
    FIELDS(kSnakeCase, kLenient, id, (punishmentlevel, "punishment_levels"), (title, "name"), description,
           relatedPunishment, (code, "index"))
};
using ReportReasons = std::vector<ReportReasonDataModel>;

struct ReportDataModel {
    std::string message = {};
    std::vector<int> approvedReasons = {};
    std::vector<int> unprovenReasons = {};  // such as a role that the reporter named wrongly; they are not sent
    std::vector<int> GetAllReasons() const;
};

struct ReportedPlayer {
    int localId = 0, serverId = 0;
    FIELDS((localId, "Item1"), (serverId, "Item2"))
};

/// Which seats of one match have been reported for which reason.
struct ReportReasonSavedData {
    std::string match;
    std::map<std::string, std::vector<int>> reasons;  // by the code's name
    FIELDS(match, reasons)

    bool Allows(ReportCode code, int seat) const;
    void Add(const std::vector<int>& codes, int seat);
};

/// A player's vote to cancel a hosted match.
struct CancelMatchReportData {
    int reporter = -1;
    std::map<int, std::vector<ReportedPlayer>> reports;  // by the reason's id
    FIELDS(reporter, reports)
};

}  // namespace matchside
