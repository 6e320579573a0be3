/*
 * Writes each event that the session receives to a log of short text lines, and passes the events
 * of in-place edits on to listeners. The methods of the reference sink and the long transaction
 * handler format their arguments into a line and hand it to note(), which keeps the log bounded.
 * notify() logs the name of its event and then calls the listeners, which are kept as pairs of a
 * number and a function.
 */
#include "base/session/Events.h"

#include "host/db/Database.h"
#include "host/rx/LibraryRange.h"
#include "system/text/Format.h"

namespace {

// A null drawing gives an empty text, so an event without a host can still be logged: unload()
// with activity 3 and no host gives "unload 3 ".
ZelRmCString fileOf(const XoDbDatabase* db) {
    return db ? ZelRmCString(db->getFilename()) : ZelRmCString();
}

}  // namespace

void ZelEventLog::note(std::wstring line) {
    constexpr size_t kKept = 1000;
    // Dropping half at once keeps the erase at the front, which shifts the remaining lines, rare.
    // With 1000 lines stored, the next call removes the oldest 500 and ends with 501.
    if (m_lines.size() >= kKept)
        m_lines.erase(m_lines.begin(), m_lines.begin() + kKept / 2);
    m_lines.push_back(std::move(line));
}

void ZelReferenceSink::bind(XoDbDatabase* host, int activity, XoDbObjectId, const Databases&) {
    note(xoFormat(L"bind %d %s", activity, fileOf(host)));
}
void ZelReferenceSink::attach(XoDbDatabase*, int activity, const wchar_t* path, const Databases& sources) {
    note(xoFormat(L"attach %d %s %d", activity, path, sources.length()));
}
void ZelReferenceSink::overlay(XoDbDatabase*, int activity, const wchar_t* path, const Databases& sources) {
    note(xoFormat(L"overlay %d %s %d", activity, path, sources.length()));
}
void ZelReferenceSink::detach(XoDbDatabase* host, int activity, XoDbObjectId, const Databases&) {
    note(xoFormat(L"detach %d %s", activity, fileOf(host)));
}
void ZelReferenceSink::path(int activity, XoDbObjectId, const wchar_t* newPath, const Databases&) {
    note(xoFormat(L"path %d %s", activity, newPath));
}
void ZelReferenceSink::reload(XoDbDatabase* host, int activity, XoDbObjectId, const Databases& sources) {
    note(xoFormat(L"reload %d %s %d", activity, fileOf(host), sources.length()));
}
void ZelReferenceSink::unload(XoDbDatabase* host, int activity, XoDbObjectId, const Databases&) {
    note(xoFormat(L"unload %d %s", activity, fileOf(host)));
}
void ZelReferenceSink::resolved(XoDbDatabase* db, const XoDbObjectIdArray& items) {
    note(xoFormat(L"resolved %s %d", fileOf(db), items.length()));
}

void ZelLongTransactionHandler::checkOutBegins(XoDbObjectId, XoDbDatabase* origin, XoDbDatabase* destination,
                                               XoDbObjectIdArray& ids) {
    // An override can change the ids; here they are only counted.
    note(xoFormat(L"check-out begins %s %s %d", fileOf(origin), fileOf(destination), ids.length()));
}
void ZelLongTransactionHandler::checkOutEnded(XoDbObjectId, XoDbDatabase* origin, XoDbDatabase* destination) {
    note(xoFormat(L"check-out ended %s %s", fileOf(origin), fileOf(destination)));
}
void ZelLongTransactionHandler::checkInBegins(XoDbObjectId, XoDbDatabase* origin, XoDbDatabase* destination) {
    note(xoFormat(L"check-in begins %s %s", fileOf(origin), fileOf(destination)));
}
void ZelLongTransactionHandler::checkInEnded(XoDbObjectId, XoDbDatabase* origin, XoDbDatabase* destination,
                                             const XoDbObjectIdArray& ids) {
    note(xoFormat(L"check-in ended %s %s %d", fileOf(origin), fileOf(destination), ids.length()));
}
void ZelLongTransactionHandler::checkInFinished(XoDbObjectId, XoDbDatabase* origin, XoDbDatabase* destination,
                                                const XoDbObjectIdArray& ids) {
    note(xoFormat(L"check-in finished %s %s %d", fileOf(origin), fileOf(destination), ids.length()));
}
void ZelLongTransactionHandler::aborted(XoDbObjectId, XoDbDatabase* origin, XoDbDatabase* destination) {
    note(xoFormat(L"aborted %s %s", fileOf(origin), fileOf(destination)));
}

void ZelEditorEvents::notify(Event event, XoDbObjectId parent) {
    // The names are picked by the value of the event, so they must stay in the order of the enum:
    // Committed is 4 and gives "committed".
    static constexpr const wchar_t* kNames[] = {L"start begins",  L"started in place", L"start abandoned",
                                                L"commit begins", L"committed",        L"ended in place",
                                                L"ended"};
    note(kNames[static_cast<size_t>(event)]);
    const auto listeners = m_listeners;  // a copy, because a listener can remove itself
    // A listener added during this round is not in the copy and first hears the next event.
    for (const auto& [number, listener] : listeners)
        listener(event, parent);
}

int ZelEditorEvents::addListener(Listener listener) {
    // Numbers start at 1 and are not reused after a removal, so an old number cannot remove a
    // newer listener.
    m_listeners.emplace_back(++m_lastNumber, std::move(listener));
    return m_lastNumber;
}

size_t ZelEditorEvents::removeThoseOf(const XoRxLibraryRange& library) {
    return std::erase_if(m_listeners, [&](const auto& entry) { return library.contains(entry.second); });
}

void ZelEditorEvents::removeListener(int number) {
    std::erase_if(m_listeners, [&](const auto& entry) { return entry.first == number; });
}
