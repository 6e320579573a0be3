#include "blocks/grips/MvBlockEditStates.h"

XO_CLASS_BODY(ZelEditStateGripEditAttribute, ZelEditStateGrip, xorxMake<ZelEditStateGripEditAttribute>)
XO_CLASS_BODY(ZelEditStateGripEditViewBlock, ZelEditStateGrip, xorxMake<ZelEditStateGripEditViewBlock>)
XO_CLASS_BODY(ZelEditStateGripEditAttributeJustification, ZelEditStateGrip,
              xorxMake<ZelEditStateGripEditAttributeJustification>)
