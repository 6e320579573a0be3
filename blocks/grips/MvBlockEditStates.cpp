/*
 * Gives the three edit states their run-time class data, with ZelEditStateGrip as the parent and a
 * function that makes a default one.
 */
#include "blocks/grips/MvBlockEditStates.h"

#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelEditStateGripEditAttribute, ZelEditStateGrip, xorxMake<ZelEditStateGripEditAttribute>)
ZEL_CORE_CLASS_BODY(ZelEditStateGripEditViewBlock, ZelEditStateGrip, xorxMake<ZelEditStateGripEditViewBlock>)
ZEL_CORE_CLASS_BODY(ZelEditStateGripEditAttributeJustification, ZelEditStateGrip,
                    xorxMake<ZelEditStateGripEditAttributeJustification>)
