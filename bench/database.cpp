// How drawings grow: each operation over n and over 2n lines. Linear ones take about twice the time.
#include <malloc.h>

#include <chrono>
#include <iostream>

#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/Lines.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/tables/BlockTableRecord.h"

namespace {

using XoDb::OpenMode;

// Starts when it is constructed and can be read more than once.
class Timer {
public:
    double milliseconds() const {
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - m_start).count();
    }

private:
    std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};

using Results = std::vector<std::pair<const char*, double>>;

// Puts one drawing through its whole life, in an order that matters: each step works on what the
// one before it has left. The rows must come in the same order for any number of lines, because
// main pairs two results by index.
Results measure(int lines) {
    Results results;
    const auto timed = [&](const char* name, auto run) {
        const Timer timer;
        run();
        results.emplace_back(name, timer.milliseconds());
    };
    XoDbDatabase drawing;
    ChangeJournal& journal = *drawing.journal();
    XoDbObjectIdArray ids;
    // Heap bytes in use, not the size of the process. The difference therefore also holds the
    // journal's records and the array of ids, not just the lines.
    const size_t before = mallinfo2().uordblks;
    timed("append", [&] {
        // One group for the whole loop makes it a single step for undo, however many lines there
        // are.
        journal.beginGroup(L"Append");
        const XoDbOpened<XoDbBlockTableRecord> space(drawing.modelSpaceId(), OpenMode::ForWrite);
        for (int i = 0; i < lines; ++i) {
            auto* line = new XoDbLine({double(i), 0, 0}, {double(i), 10, 0});
            XoDbObjectId id;
            space->append(line, id);
            line->close();
            ids.push_back(id);
        }
        journal.endGroup();
    });
    results.emplace_back("bytes a line", double(mallinfo2().uordblks - before) / lines);
    timed("change", [&] {
        journal.beginGroup(L"Change");
        for (const XoDbObjectId id : ids)
            XoDbOpened<XoDbLine>(id, OpenMode::ForWrite)->setEndPoint({0, 0, 5});
        journal.endGroup();
    });
    // Takes back both groups, Change and Append, so the drawing is empty of lines until redo
    // brings them back. The ids must be valid again after that, since cloning uses them.
    timed("undo", [&] { journal.undo(2); });
    timed("redo", [&] { journal.redo(2); });
    timed("clone", [&] {
        // Declared inside the timed work, so that its destruction is measured too.
        XoDbIdMapping mapping;
        drawing.deepCloneObjects(ids, drawing.paperSpaceId(), mapping);
    });
    // wblock sets this to a new database that belongs to the caller; it is deleted below, after
    // its bytes have been written.
    XoDbDatabase* written = nullptr;
    timed("write block", [&] { drawing.wblock(written, ids, XoGePoint3d::kOrigin); });
    XoDbDrawingBytes parts;
    timed("save", [&] { xodbWriteDrawing(*written, XoDb::kCurrentVersion, parts); });
    const auto bytes = std::make_shared<std::string>(parts.start + parts.objects);
    delete written;
    // Made without default contents, since everything in it comes from the file.
    XoDbDatabase reopened({.defaultContents = false});
    timed("open", [&] { xodbReadDrawing(reopened, bytes); });
    timed("make all objects", [&] { xodbMakeStoredObjects(reopened); });
    return results;
}

}  // namespace

int main(int argc, char** argv) {
    const int lines = argc > 1 ? std::atoi(argv[1]) : 100000;
    xorxRegisterHostClasses();
    // A small run whose results are dropped, so that costs that arise only once, such as the first
    // growth of the heap, don't fall on the first measured run.
    measure(1000);
    const Results once = measure(lines), twice = measure(2 * lines);
    std::cout << lines << " lines, then twice as many (milliseconds):\n";
    // A linear step shows about double the time in the second column, while "bytes a line" should
    // stay about the same.
    for (size_t i = 0; i < once.size(); ++i)
        std::printf("%-18s %8.0f %8.0f\n", once[i].first, once[i].second, twice[i].second);
}
