/*
 * Builds polylines from short texts, and empty blocks with a name and an origin, which the tests
 * fill.
 */
#include "Entities.h"

std::unique_ptr<XoDbPolyline> polyline(const char* text) {
    auto made = std::make_unique<XoDbPolyline>();
    std::istringstream in(text);
    for (std::string word; in >> word;) {
        // Reset for each word: without a third number, `sscanf` returns 2 and the bulge stays 0.
        double x = 0, y = 0, bulge = 0;
        if (word == "c")
            made->setClosed(true);
        else if (std::sscanf(word.c_str(), "%lf,%lf,%lf", &x, &y, &bulge) >= 2)
            made->insertVertex(made->vertexCount(), {x, y}, bulge);
    }
    return made;
}

XoDbObjectId makeBlock(XoDbDatabase& drawing, const wchar_t* name, const XoGePoint3d& origin) {
    const XoDbOpened<XoDbSymbolTable> blocks(drawing.tableId(XoDbTable::Blocks), OpenMode::ForWrite);
    auto* block = new XoDbBlockTableRecord;
    XoDbObjectId id;
    block->setName(name);
    block->setOrigin(origin);
    EXPECT_EQ(blocks->add(block, id), ErrorStatus::Ok);
    block->close();
    return id;
}
