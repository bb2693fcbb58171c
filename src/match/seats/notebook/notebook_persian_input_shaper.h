#pragma once
#include <functional>
#include <string>
#include <string_view>

/// Prepares typed Persian for display. Each character gives one character, so positions in the text stay valid.
namespace match::NotebookPersianInputShaper {

bool ContainsRtl(std::string_view input);
/// Arabic kaf and yeh as the Persian letters, and Persian digits.
std::string Normalize(std::string_view input);
/// The same with joined letter forms and mirrored brackets, for a renderer that does neither. A form that `canRender`
/// refuses stays the plain letter.
std::string Shape(std::string_view input, const std::function<bool(char32_t)>& canRender = {});

}  // namespace match::NotebookPersianInputShaper
