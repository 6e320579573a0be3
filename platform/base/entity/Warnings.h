#pragma once

#include <vector>

#include "system/text/Text.h"

class ZelDbEntity;
class ZelStreamVolo;

// Something that is wrong with a product object. The object owns it, and shows a symbol while it has any.
class ZelWarning {
public:
    struct Message {
        ZelRmCString text;
        std::vector<ZelRmCString> details;
    };

    virtual ~ZelWarning() = default;
    virtual void refresh() {}  // called before it is shown: works out what it says

    std::vector<Message> messages;
    ZelRmCString imagePath, helpTopic;  // either may be empty
};

namespace Zel {
// A triangle on the place of an entity that has warnings; nothing for others, and nothing that leaves the screen.
void drawWarningSymbol(const ZelDbEntity& entity, ZelStreamVolo& stream);
}  // namespace Zel
