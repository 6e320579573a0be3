#pragma once

#include <vector>

#include "system/text/Text.h"

class ZelDbEntity;
class ZelStreamVolo;

// A problem with a product object, which owns the warning and shows a symbol while it has any.
class ZelWarning {
public:
    struct Message {
        ZelRmCString text;
        std::vector<ZelRmCString> details;
    };

    virtual ~ZelWarning() = default;
    virtual void refresh() {}  // called before the warning is shown, to update its messages

    std::vector<Message> messages;
    ZelRmCString imagePath, helpTopic;  // can be empty
};

namespace Zel {
// Draws a triangle at the location of an entity that has warnings, but only if the stream is for the screen.
void drawWarningSymbol(const ZelDbEntity& entity, ZelStreamVolo& stream);
}  // namespace Zel
