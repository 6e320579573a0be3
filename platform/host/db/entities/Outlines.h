// Entities that the host stores only as a picture made of outlines, areas and texts.
#pragma once

#include <optional>

#include "host/db/entities/Entity.h"
#include "host/gi/DrawContext.h"

// The common base of these entities; it has no runtime class.
class XoDbOutlineEntity : public XoDbEntity {
public:
    struct Outline {
        std::vector<XoGePoint3d> points;
        bool isClosed = false;
        bool isArea = false;  // a face that is filled in shaded views
    };

    const std::vector<Outline>& outlines() const { return m_outlines; }
    const std::vector<XoGiText>& texts() const { return m_texts; }
    Volo::ErrorStatus setPicture(std::vector<Outline> outlines, std::vector<XoGiText> texts = {});

    Volo::ErrorStatus gripPoints(XoArray<XoGePoint3d>& points) const override;

protected:
    Volo::ErrorStatus subTransformBy(const XoGeMatrix3d& matrix) override;
    Volo::ErrorStatus subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) override;
    bool subWorldDraw(XoGiWorldDraw* context) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::vector<Outline> m_outlines;
    std::vector<XoGiText> m_texts;
};

class XoDbPolygonMesh : public XoDbOutlineEntity {
    XO_CLASS(XoDbPolygonMesh)
};
class XoDbPolyFaceMesh : public XoDbOutlineEntity {
    XO_CLASS(XoDbPolyFaceMesh)
};
class XoDbMline : public XoDbOutlineEntity {
    XO_CLASS(XoDbMline)
};
class XoDbMLeader : public XoDbOutlineEntity {
    XO_CLASS(XoDbMLeader)
};
class XoDbFcf : public XoDbOutlineEntity {
    XO_CLASS(XoDbFcf)
};

// A table. Its runtime class is named "XoDbTable". In C++, XoDbTable is the enumeration of symbol tables.
class XoDbTableEntity : public XoDbOutlineEntity {
    XO_CLASS(XoDbTableEntity)

public:
    struct CellRange {
        int firstRow = 0, lastRow = 0, firstColumn = 0, lastColumn = 0;
    };
    // The cells that the user has selected within the table. They are not saved and not part of undo.
    bool subSelection(CellRange& range) const;  // returns false if no cells are selected
    void setSubSelection(const CellRange& range) { m_subSelection = range; }

private:
    std::optional<CellRange> m_subSelection;
};
