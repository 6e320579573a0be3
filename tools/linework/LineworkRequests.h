// The steps that the linework commands share: asking for targets and offering a request to other modules.
#pragma once

#include <optional>

#include "tools/linework/LineworkEngine.h"

// Both return false if nothing was selected. With `single` one profile is appended; otherwise `ids` is replaced.
bool promptLineworkTargets(int32_t message, XoDbObjectIdArray& ids, bool closedOnly);
bool promptInplaceProfiles(int32_t message, XoDbObjectIdArray& ids, bool single);

// Returns nothing unless another command group supplies the targets, and then whether the command is to go on.
std::optional<bool> targetsFromOtherGroups(ZelLineworkOperation operation, XoDbObjectIdArray& ids);

// Returns true if a command group that serves the targets performed the request.
bool offerToOtherGroups(ZelUiDraftingToolCmdParams& request);

// Lets another command group or else the linework engine perform the request. Reports the targets that could not be
// changed, and appends them to `skipped`.
ZelLineworkResult performRequest(ZelUiDraftingToolCmdParams& request, XoDbObjectIdArray& skipped,
                                 ZelLineworkHalf half = ZelLineworkHalf::None);

// The plane of cutting lines: it is parallel to the UCS and passes through the world origin.
XoGeMatrix3d linePlaneOfUcs();
