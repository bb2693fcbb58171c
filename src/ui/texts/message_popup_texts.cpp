/*
 * Builds the string table key of a popup text by turning each underscore-separated part of its
 * name into a capitalised, dotted part.
 */
#include "ui/texts/message_popup_texts.h"

namespace ui {

std::string PopupText::Key() const {
    std::string key = "Global.Popup.Messages";
    bool begins = true;
    for (const char* c = name; *c; ++c) {
        if (begins) key += '.';
        if (*c != '_') key += begins ? char(std::toupper(*c)) : *c;
        begins = *c == '_';
    }
    return key;
}

}  // namespace ui
