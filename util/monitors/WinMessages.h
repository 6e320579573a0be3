// Handlers for key presses in a drawing. A handler is called only while its drawing is the working database.
#pragma once

class XoDbDatabase;
class ZelWinMessageHandler;
struct XoWindowMessage;

namespace Zelu {

// Handlers are called in the order in which they were added. The same pair can be added twice. Null is ignored.
// Handlers are not owned, and are removed when they are destroyed or their library is unloaded.
void addWinMessageHandler(XoDbDatabase* db, ZelWinMessageHandler* handler);
void removeWinMessageHandler(XoDbDatabase* db, ZelWinMessageHandler* handler);  // the first such pair
void processWinMessage(const XoWindowMessage* message);  // called by the host while there are handlers

}  // namespace Zelu
