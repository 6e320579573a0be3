#include "util/documents/UndoController.h"

#include "host/ap/Automation.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"

std::map<XoDbDatabase*, int> ZelUndoController::s_counts;

namespace {

// Returns null if the drawing has no document or has been closed in the meantime.
IVoloDocument* automationOf(XoDbDatabase* database) {
    const auto& living = xodbLivingDatabases();
    if (!xoapDocManager() || std::find(living.begin(), living.end(), database) == living.end())
        return nullptr;
    const XoApDocument* const document = xoapDocManager()->document(database);
    return document ? document->automation() : nullptr;
}

}  // namespace

ZelUndoController::ZelUndoController(XoDbDatabase* database) : m_database(database) {
    ZelUndoController::start();
}

ZelUndoController::ZelUndoController(XoDbObjectId id) : ZelUndoController(id.database()) {}

ZelUndoController::~ZelUndoController() {
    for (int open = m_starts; open > 0; --open)
        ZelUndoController::end();
}

void ZelUndoController::reset() {
    m_database = nullptr;
    m_starts = 0;
}

bool ZelUndoController::start() {
    if (!m_database)
        return false;
    const auto open = s_counts.find(m_database);
    if (open != s_counts.end()) {
        ++open->second;
        ++m_starts;
        return true;
    }
    IVoloDocument* const document = automationOf(m_database);
    if (!document || document->startUndoMark() != Volo::ErrorStatus::Ok)
        return false;
    s_counts[m_database] = 1;
    ++m_starts;
    return true;
}

// If a step can't be closed, its entry remains with a count of 0, and the next controller joins the step. If the
// document has been closed, its step is gone too.
bool ZelUndoController::end() {
    const auto open = s_counts.find(m_database);
    if (m_starts == 0 || open == s_counts.end())
        return false;
    --m_starts;
    if (--open->second > 0) {
        if (m_starts == 0)
            reset();
        return true;
    }
    IVoloDocument* const document = automationOf(m_database);
    if (document && document->endUndoMark() != Volo::ErrorStatus::Ok)
        return false;
    s_counts.erase(open);
    reset();
    return document != nullptr;
}
