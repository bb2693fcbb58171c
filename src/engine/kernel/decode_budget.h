#pragma once
#include <cstddef>
#include <stdexcept>
#include <string>

namespace engine {

/// The processor time of this thread, in seconds. Tests replace it.
extern double (*threadClock)();

/// The file takes more than it may, and would do so each time. One that is merely broken fails with another error.
struct OverBudget : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Limits what a file from outside may take while it is decoded: memory, and processor time of this thread. A small
/// file may claim any size, or unpack to it. All that is decoded during a budget's life draws on it, so a pack of a
/// hundred pictures gets no more than a single one.
///
///     const DecodeBudget budget;                 // where decoding starts; within another budget it is part of that
///     DecodeBudget::Take(width * height * 4);    // before memory is allocated
///     DecodeBudget::CheckTime();                 // in a loop whose length the file decides
class DecodeBudget {
public:
    static constexpr std::size_t MaxBytes = 256u << 20;
    static constexpr double MaxSeconds = 5;
    /// On top of the seconds: a slow phone decodes no more of a large picture in one.
    static constexpr std::size_t BytesPerSecond = 8u << 20;

    DecodeBudget();
    ~DecodeBudget();
    DecodeBudget(const DecodeBudget&) = delete;

    /// Without a budget on this thread these do nothing. Once it is exceeded, each further call fails too.
    static void Take(std::size_t bytes);
    static void CheckTime();
    /// The same for code that can't throw. `TryTake` may be called for every small value.
    static bool TryTake(std::size_t bytes);
    static bool HasTime();
    /// For a limit that one decoder has of its own.
    [[noreturn]] static void Exceed(const std::string& why);

    /// Also true when a decoder has caught the error and made something of the rest, or never looked at the time.
    bool IsExceeded() const;

private:
    bool isOutermost_;
};

}  // namespace engine
