// Queries of the relation graph for every object of a drawing, as a MOVE of all of them makes. Ten times the polygons
// should take about ten times as long.
#include <chrono>
#include <cstdio>

#include "base/data/Append.h"
#include "base/profiles/Polygon.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "host/ap/Document.h"
#include "host/ap/HostSession.h"
#include "host/db/Opened.h"

namespace {

void measure(XoDbDatabase* drawing, int count) {
    XoDbObjectIdArray polygons;
    for (int i = 0; i < count; ++i) {
        auto polygon = std::make_unique<ZelDbPolygon>();
        polygon->initFromDatabase(drawing);
        polygon->setOutline({{0, 0}, {1, 0}, {1, 1}});
        Zel::appendToCurrentSpace(std::move(polygon), &polygons.emplace_back(), drawing);
    }
    ZelRelationGraph& graph = *zelBaseSession()->relationGraph(drawing);
    const auto start = std::chrono::steady_clock::now();
    XoDbObjectIdArray users;
    graph.referringTo(XoDbOpened<ZelDbPolygon>(polygons[0])->styleId(), users);
    for (const XoDbObjectId id : polygons) {
        XoDbObjectIdArray followers;
        graph.referringTo(id, followers);
    }
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    std::printf("%8d polygons: %8.1f ms  (%zu use the style)\n", count, time.count(), users.size());
}

}  // namespace

int main() {
    XoHostOptions options;
    options.modules = {L"ZelBase.vrk"};
    XoHostSession session(options);
    for (const int count : {10'000, 100'000})
        measure(session.newDocument()->database(), count);
}
