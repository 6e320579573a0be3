#pragma once

#include "host/rx/ErrorStatus.h"
#include "system/text/Arrays.h"

class XoDbEntity;
struct XoGiViewInfo;

// Appends the parts that the entity shows in the view; XoDbEntity::explode returns those of the plan. Returns
// NotApplicable if there are none.
Volo::ErrorStatus xodbExplodeInView(const XoDbEntity& entity, const XoGiViewInfo& view, XoArray<XoDbEntity*>& parts);
