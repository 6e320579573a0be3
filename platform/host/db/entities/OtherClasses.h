// Classes that applications look up by name, for filters and lists of classes. This host can't create their objects.
#pragma once

#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Splines.h"

class XoDbRegion : public XoDbEntity {
    XO_CLASS(XoDbRegion)
};
// Derives from XoDbSpline rather than XoDbEntity, so a test for splines by base class covers a
// helix too.
class XoDbHelix : public XoDbSpline {
    XO_CLASS(XoDbHelix)
};
class XoDbLight : public XoDbEntity {
    XO_CLASS(XoDbLight)
};
class XoDbRasterImage : public XoDbEntity {
    XO_CLASS(XoDbRasterImage)
};
class XoDbShape : public XoDbEntity {
    XO_CLASS(XoDbShape)
};
class XoDbFrame : public XoDbEntity {
    XO_CLASS(XoDbFrame)
};
class XoDbSubDMesh : public XoDbEntity {
    XO_CLASS(XoDbSubDMesh)
};
// A kind of block reference, so code that filters by XoDbBlockReference has to expect it.
class XoDbMInsertBlock : public XoDbBlockReference {
    XO_CLASS(XoDbMInsertBlock)
};
class XoDbArcDimension : public XoDbDimension {
    XO_CLASS(XoDbArcDimension)
};
class XoDbOrdinateDimension : public XoDbDimension {
    XO_CLASS(XoDbOrdinateDimension)
};

// The shared parent of the PDF, DWF and DGN references. Its registration passes nullptr in the
// place where those three pass a name such as "PDFUNDERLAY".
class XoDbUnderlayReference : public XoDbEntity {
    XO_CLASS(XoDbUnderlayReference)
};
class XoDbPdfReference : public XoDbUnderlayReference {
    XO_CLASS(XoDbPdfReference)
};
class XoDbDwfReference : public XoDbUnderlayReference {
    XO_CLASS(XoDbDwfReference)
};
class XoDbDgnReference : public XoDbUnderlayReference {
    XO_CLASS(XoDbDgnReference)
};
