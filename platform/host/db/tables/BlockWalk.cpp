/*
 * Counts the levels and entities of block walks that run inside one another, and stops them at a
 * limit or when the user cancels. The constructor and destructor of a walk raise and lower the
 * level in a state kept per thread, and goesOn adds entities to it and records the obstacle it
 * meets. When the outermost counted walk ends, it clears the state and reports the obstacle.
 */
#include "host/db/tables/BlockWalk.h"

#include "host/db/ObjectAccess.h"
#include "host/db/tables/BlockTableRecord.h"
#include "system/process/Failures.h"
#include "system/text/Format.h"

namespace {

// The break test runs when the count reaches or passes a multiple of this: going from 1020 to 1030
// leaves a remainder of 6, less than the 10 added.
constexpr size_t kEntitiesPerBreakTest = 1024;

enum class Obstacle { None, TooDeep, TooMany, Cancelled };

// The walks that are at work inside one another. A command that waits for the user sleeps in a thread of its own.
struct Nesting {
    size_t levels = 0, entities = 0;
    Obstacle obstacle = Obstacle::None;
};
thread_local Nesting nesting;

int walksCutShort = 0;
XoDbBlockWalk::BreakTest breakTest;

std::wstring reason(Obstacle obstacle, const std::wstring& block) {
    switch (obstacle) {
        case Obstacle::None:
            break;
        case Obstacle::TooDeep:
            return xoFormat(L"The blocks in %s are nested more than %d deep", block, XoDbBlockWalk::limits.levels);
        case Obstacle::TooMany:
            return xoFormat(L"The blocks in %s show more than %d objects", block, XoDbBlockWalk::limits.entities);
        case Obstacle::Cancelled:
            return xoFormat(L"The work on block %s was cancelled", block);
    }
    return {};
}

bool isLayout(XoDbObjectId block) {
    const auto* const record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    return record && record->isLayout();
}

std::wstring nameOf(XoDbObjectId block) {
    const auto* const record = XoDbObjectAccess::peek<XoDbBlockTableRecord>(block);
    return record ? record->name() : std::wstring();
}

}  // namespace

XoDbBlockWalk::Limits XoDbBlockWalk::limits;

XoDbBlockWalk::XoDbBlockWalk(XoDbObjectId block, const wchar_t* consequence)
    : m_isNested(!isLayout(block)), m_block(block), m_consequence(consequence) {
    nesting.levels += m_isNested;
}

XoDbBlockWalk::~XoDbBlockWalk() {
    if (!m_isNested || --nesting.levels > 0)
        return;
    // Clearing the state before the report lets the next walk begin with zero entities and no
    // obstacle.
    const Nesting done = std::exchange(nesting, {});
    if (done.obstacle == Obstacle::None)
        return;
    xoutReportFailureOnce(xoFormat(L"\n%s, so %s.\n", reason(done.obstacle, nameOf(m_block)), m_consequence));
}

bool XoDbBlockWalk::goesOn(size_t entities) {
    if (nesting.levels == 0)
        return true;
    // These two stop all levels, whereas TooDeep stops only the walks beyond the limit: with 1000
    // levels, a walk at level 1001 gets false, but its parent at level 1000 goes on.
    if (nesting.obstacle == Obstacle::TooMany || nesting.obstacle == Obstacle::Cancelled)
        return false;
    Obstacle met = Obstacle::None;
    if (nesting.levels > limits.levels)
        met = Obstacle::TooDeep;
    else if ((nesting.entities += entities) > limits.entities)
        met = Obstacle::TooMany;
    else if (nesting.entities % kEntitiesPerBreakTest < entities && isCancelled())
        met = Obstacle::Cancelled;
    if (met == Obstacle::None)
        return true;
    // One nest of walks can meet TooDeep many times but counts once.
    if (nesting.obstacle == Obstacle::None)
        ++walksCutShort;
    nesting.obstacle = met;
    return false;
}

int XoDbBlockWalk::cutShort() {
    return walksCutShort;
}

void XoDbBlockWalk::setBreakTest(BreakTest test) {
    breakTest = std::move(test);
}

bool XoDbBlockWalk::isCancelled() {
    return breakTest && breakTest();
}
