
/*
 * Defines the runtime classes of entities that exist here for lookup by name. Where a creatable
 * class passes a maker function such as xorxMake, these pass nullptr, so there is nothing to build
 * an object with. The parent given to the macro matches the C++ base class in each case, and the
 * two must be changed together.
 */
#include "host/db/entities/OtherClasses.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Dimension.h"

XO_HOST_CLASS_BODY(XoDbRegion, XoDbEntity, nullptr, L"REGION")
XO_HOST_CLASS_BODY(XoDbHelix, XoDbSpline, nullptr, L"HELIX")
XO_HOST_CLASS_BODY(XoDbLight, XoDbEntity, nullptr, L"LIGHT")
XO_HOST_CLASS_BODY(XoDbRasterImage, XoDbEntity, nullptr, L"IMAGE")
XO_HOST_CLASS_BODY(XoDbShape, XoDbEntity, nullptr, L"SHAPE")
XO_HOST_CLASS_BODY(XoDbFrame, XoDbEntity, nullptr, L"FRAME")
XO_HOST_CLASS_BODY(XoDbSubDMesh, XoDbEntity, nullptr, L"MESH")
XO_HOST_CLASS_BODY(XoDbUnderlayReference, XoDbEntity, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoDbPdfReference, XoDbUnderlayReference, nullptr, L"PDFUNDERLAY")
XO_HOST_CLASS_BODY(XoDbDwfReference, XoDbUnderlayReference, nullptr, L"DWFUNDERLAY")
XO_HOST_CLASS_BODY(XoDbDgnReference, XoDbUnderlayReference, nullptr, L"DGNUNDERLAY")
XO_HOST_CLASS_BODY(XoDbArcDimension, XoDbDimension, nullptr, L"ARCDIMENSION")
XO_HOST_CLASS_BODY(XoDbOrdinateDimension, XoDbDimension, nullptr, L"ORDINATEDIMENSION")
XO_HOST_CLASS_BODY(XoDbMInsertBlock, XoDbBlockReference, nullptr, L"MINSERT")
