// Who wants to see the keys pressed in a drawing. Handlers hear of them only while theirs is the working drawing.
#pragma once

class XoDbDatabase;
class ZelWinMessageHandler;
struct XoWindowMessage;

namespace Zelu {

// Neither is owned. In order of adding; the same pair may be added twice. Null is ignored.
void addWinMessageHandler(XoDbDatabase* db, ZelWinMessageHandler* handler);
void removeWinMessageHandler(XoDbDatabase* db, ZelWinMessageHandler* handler);  // the first such pair
void processWinMessage(const XoWindowMessage* message);  // what the host calls while there is a handler

}  // namespace Zelu
