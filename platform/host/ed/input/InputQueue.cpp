/*
 * Hands input to the prompts of a document, one item at a time. take() asks three sources in a
 * fixed order: the arguments that code supplied, the text sent to the document, and the user's
 * tokens, which go to the active document only. Text is cut by takeItem(), which moves a read
 * position, so that the rest of a line serves the next prompts. Sent text is kept per document and
 * can be held back until the running commands have ended, which is judged by the number of command
 * frames. Question and Arguments objects register themselves here for as long as they live.
 */
#include "host/ed/input/InputQueue.h"

#include <cwctype>

#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Variables.h"
#include "host/ed/input/UnitText.h"
#include "host/rx/LibraryRange.h"
#include "host/rx/ResultBuffer.h"
#include "system/process/Memory.h"
#include "system/process/Output.h"

namespace {

constexpr wchar_t kEsc = 3;
// Esc is among the ends, so that text before it is delivered first and the Esc becomes an item of
// its own.
constexpr std::wstring_view kItemEnds = L" \t\r\n\x03", kLineEnds = L"\r\n\x03";

size_t framesIn(const XoApDocument* document) {
    return xoedCommandRunner().frames(document).size();
}

// The user's actions go only to the active document.
bool isUsersDocument(const XoApDocument* document) {
    const XoApDocManager* const manager = xoapDocManager();
    return !manager || manager->activeDocument() == document;
}

// `at` is the position of the opening bracket. Brackets inside quoted text do not count, and a
// backslash there hides the next character, so that an escaped quote does not end the text. For (a
// ")" b) c the result is 9, just after the last bracket.
size_t endOfList(const std::wstring& text, size_t at) {  // Returns the end of the text if a bracket is missing.
    int depth = 0;
    bool inText = false;
    for (; at < text.size(); ++at) {
        if (inText) {
            if (text[at] == L'\\')
                ++at;
            else if (text[at] == L'"')
                inText = false;
        } else if (text[at] == L'"') {
            inText = true;
        } else if (text[at] == L'(') {
            ++depth;
        } else if (text[at] == L')' && --depth == 0) {
            return at + 1;
        }
    }
    return text.size();
}

// Only in these two formats can a blank be part of a length. In others, a blank always ends an
// item outside a list.
bool showsFractions() {
    const XoDbDatabase* const db = xodbWorkingDatabase();
    const auto form = static_cast<XoDbDistanceUnits>(db ? db->header().integer(XoDbSetting::DistanceFormat) : 0);
    return form == XoDbDistanceUnits::Architectural || form == XoDbDistanceUnits::Fractional;
}

// Returns the end of a length such as 5'-3 1/2" whose text up to the blank ends at `end`, and `end` for other text.
size_t endOfLength(const std::wstring& text, size_t begin, size_t end) {
    static constexpr const wchar_t* kDigits = L"0123456789";
    static constexpr std::wstring_view kNumberEnds = L",< \t\r\n\x03";
    const auto skipDigits = [&](size_t at) { return std::min(text.find_first_not_of(kDigits, at), text.size()); };
    // The part before the blank may hold only digits, signs and foot marks, and must end in a
    // digit. If `end` is the end of the text, the search gives npos and the function returns here,
    // before text[end] is read.
    if (begin == end || text.find_first_not_of(L"+-'0123456789", begin) != end || !std::iswdigit(text[end - 1]))
        return end;
    // In 5'-3 1/2" the blank is at 4, so `slash` becomes 6 and `last` becomes 8. The inch mark
    // then moves `last` to 9, the end of the text.
    const size_t slash = skipDigits(end + 1);
    size_t last = slash < text.size() && text[slash] == L'/' ? skipDigits(slash + 1) : end;
    // Both the numerator and the denominator need at least one digit.
    if (text[end] != L' ' || slash == end + 1 || last <= slash + 1)
        return end;
    last += last < text.size() && text[last] == L'"';
    // The fraction counts only if the number ends there. In 3 1/2x the x follows, so the item ends
    // at the blank, after the 3.
    return last == text.size() || kNumberEnds.find(text[last]) != kNumberEnds.npos ? last : end;
}

// Returns whether a typed point has lengths as an architectural drawing shows them, or a fraction after a blank.
bool hasShownLengths(std::wstring_view point) {
    return point.find_first_of(L"\" ") != point.npos || point.find(L"'-") != point.npos;
}

// Returns the end of an item whose text up to the first blank ends at `end`. Blanks in lengths belong to the item, and
// where points are asked for also those in points such as 5'-3 1/2",0" and @3 1/2"<45. But 3,4 1/2" is a point and a
// length, as in CIRCLE 3,4 1/2", unless the point has lengths like 3",4 1/2". A coordinate 0 takes no fraction.
size_t endOfLengths(const std::wstring& text, size_t begin, size_t end, bool readsPoints) {
    // Each round tries to extend the last number of the item by one fraction, and the loop ends
    // when the item stops growing. For 5'-3 1/2",0" the first round moves `end` from 4 to 12, and
    // the second finds nothing to add.
    for (;;) {
        const std::wstring_view item = std::wstring_view(text).substr(begin, end - begin);
        const size_t separator = item.find_last_of(L"@,<");
        const std::wstring_view number = item.substr(separator + 1);  // npos + 1 is 0
        // A number without a separator is treated like one after @, so that it can take a
        // fraction. A number after < is an angle and cannot.
        const wchar_t before = separator == item.npos ? L'@' : item[separator];
        if (before == L'<' || (before == L',' && (number == L"0" || !hasShownLengths(item))))
            return end;
        const size_t last = endOfLength(text, end - number.size(), end);
        const size_t next = std::min(text.find_first_of(kItemEnds, last), text.size());
        // If more text follows the fraction directly, such as ,0" in a point, the item is a point.
        // It is extended only where points are asked for.
        if (next == end || (next != last && !readsPoints))
            return end;
        end = next;
    }
}

// Takes the item that begins at `read`, which must be before the end of the text.
void takeItem(const std::wstring& characters, size_t& read, XoEdInputQueue::Cut cut, XoEdInputItem& item) {
    if (characters[read] == kEsc) {
        ++read;
        item.kind = XoEdInputItem::Kind::Cancel;
        return;
    }
    size_t end;
    // A list is one item in spite of its blanks and line ends. When a whole line is wanted,
    // brackets have no special meaning.
    if (cut != XoEdInputQueue::Cut::Line && characters[read] == L'(')
        end = endOfList(characters, read);
    else
        end = std::min(characters.find_first_of(cut == XoEdInputQueue::Cut::Line ? kLineEnds : kItemEnds, read),
                       characters.size());
    if (cut != XoEdInputQueue::Cut::Line && end < characters.size() && showsFractions())
        end = endOfLengths(characters, read, end, cut == XoEdInputQueue::Cut::Point);
    item.text = characters.substr(read, end - read);
    // A separator right at the read position gives an Empty item, just as the Enter token does in
    // takeToken().
    item.kind = item.text.empty() ? XoEdInputItem::Kind::Empty : XoEdInputItem::Kind::Text;

    // The pair \r\n is one separator. Skipping only the \r would leave the \n behind as an
    // additional Empty item.
    if (characters.compare(end, 2, L"\r\n") == 0)
        ++end;
    // An Esc is not skipped, so that the next call returns it as Cancel. After LINE and an Esc,
    // `read` is 4 and points to the Esc.
    if (end < characters.size() && characters[end] != kEsc)
        ++end;  // Skips the separator.
    read = end;
}

// Text from code is one item, even with blanks in it. An Esc anywhere turns the whole text into
// Cancel.
XoEdInputItem textItem(std::wstring text) {
    XoEdInputItem item;
    item.source = XoEdInputItem::Source::Code;
    item.kind = text.empty()                            ? XoEdInputItem::Kind::Empty
                : text.find(kEsc) != std::wstring::npos ? XoEdInputItem::Kind::Cancel
                                                        : XoEdInputItem::Kind::Text;
    item.text = std::move(text);
    return item;
}

XoEdInputItem itemOf(const resbuf& value) {
    XoEdInputItem item;
    item.source = XoEdInputItem::Source::Code;
    switch (value.type) {
        case XoRb::Text:
            return textItem(value.text);
        case XoRb::Real:
            // 17 significant digits are enough to read back exactly the same double.
            return textItem(xoFormat(L"%.17g", value.real));
        case XoRb::Angle:
        case XoRb::Orientation:
            return textItem(xoFormat(L"%.17gr", value.real));
        case XoRb::Short:
            return textItem(std::to_wstring(value.int16));
        case XoRb::Long:
            return textItem(std::to_wstring(value.int64));
        case XoRb::Point2d:
        case XoRb::Point3d:
            item.kind = XoEdInputItem::Kind::Point;
            item.point = {value.point[0], value.point[1], value.type == XoRb::Point3d ? value.point[2] : 0};
            break;
        case XoRb::EntityName:
        case XoRb::SelectionSet:
            item.kind = XoEdInputItem::Kind::Object;
            item.name = value.name;
            item.isSelectionSet = value.type == XoRb::SelectionSet;
            break;
        default:
            break;  // Brackets and the like are not input.
    }
    return item;
}

// Moves, keys, menus and the like do not answer a question, so a pause in the arguments outlasts
// them. A click, a pick or a window ends it, as do text, Enter and Esc.
bool isAnswer(const XoEdInputItem& item) {
    if (item.kind != XoEdInputItem::Kind::Token)
        return true;
    using Kind = XoEdInputToken::Kind;
    return item.token.kind == Kind::Click || item.token.kind == Kind::Pick || item.token.kind == Kind::Window;
}

}  // namespace

XoEdInputToken XoEdInputToken::typed(const std::wstring& characters) {
    XoEdInputToken token;
    token.text = characters;
    std::erase(token.text, L'\0');  // It would end the text for functions that take C strings.
    return token;
}

namespace {
XoEdInputToken tokenOf(XoEdInputToken::Kind kind, const XoEdCursorPoint& point = {}) {
    XoEdInputToken token;
    token.kind = kind;
    token.point = point;
    return token;
}
}  // namespace

XoEdInputToken XoEdInputToken::enter() {
    return tokenOf(Kind::Enter);
}
XoEdInputToken XoEdInputToken::cancel() {
    return tokenOf(Kind::Cancel);
}
XoEdInputToken XoEdInputToken::move(const XoEdCursorPoint& to) {
    return tokenOf(Kind::Move, to);
}
XoEdInputToken XoEdInputToken::rest(const XoEdCursorPoint& at) {
    return tokenOf(Kind::Rest, at);
}
XoEdInputToken XoEdInputToken::click(const XoEdCursorPoint& at) {
    return tokenOf(Kind::Click, at);
}
XoEdInputToken XoEdInputToken::tab() {
    return tokenOf(Kind::Tab);
}
XoEdInputToken XoEdInputToken::rightClick(const XoEdCursorPoint& at) {
    return tokenOf(Kind::RightClick, at);
}

XoEdInputToken XoEdInputToken::pick(XoDbObjectId object, const XoEdCursorPoint& at, int64_t marker) {
    XoEdInputToken token = tokenOf(Kind::Pick, at);
    token.objects.append(object);
    token.marker = marker;
    return token;
}
// The first corner is stored in `point` and the opposite one in `second`.
XoEdInputToken XoEdInputToken::window(const XoEdCursorPoint& from, const XoEdCursorPoint& to) {
    XoEdInputToken token = tokenOf(Kind::Window, from);
    token.second = to;
    return token;
}
XoEdInputToken XoEdInputToken::grip(XoDbObjectId object, const XoEdCursorPoint& at, bool addToHot) {
    XoEdInputToken token = tokenOf(Kind::Grip, at);
    token.objects.append(object);
    token.isAdding = addToHot;
    return token;
}
XoEdInputToken XoEdInputToken::keyDown(int32_t key) {
    XoEdInputToken token = tokenOf(Kind::KeyDown);
    token.code = key;
    return token;
}
XoEdInputToken XoEdInputToken::keyUp(int32_t key) {
    XoEdInputToken token = tokenOf(Kind::KeyUp);
    token.code = key;
    return token;
}
XoEdInputToken XoEdInputToken::menu(int32_t command) {
    XoEdInputToken token = tokenOf(Kind::Menu);
    token.code = command;
    return token;
}
XoEdInputToken XoEdInputToken::menu(const std::wstring& itemText) {
    XoEdInputToken token = tokenOf(Kind::Menu);
    token.text = itemText;
    return token;
}
XoEdInputToken XoEdInputToken::select(const XoDbObjectIdArray& objects) {
    XoEdInputToken token = tokenOf(Kind::Select);
    token.objects = objects;
    return token;
}
XoEdInputToken XoEdInputToken::palette(const std::wstring& property, const std::wstring& value) {
    XoEdInputToken token = tokenOf(Kind::Palette);
    token.text = property;
    token.value = value;
    return token;
}
XoEdInputToken XoEdInputToken::probe(std::function<void()> look) {
    XoEdInputToken token = tokenOf(Kind::Probe);
    token.look = std::move(look);
    return token;
}

std::wstring XoEdInputToken::describe() const {
    static constexpr const wchar_t* kNames[] = {L"text",  L"enter",  L"esc",    L"move",    L"rest",   L"click",
                                                L"pick",  L"window", L"grip",   L"key",     L"key up", L"tab",
                                                L"right", L"menu",   L"select", L"palette", L"probe"};
    // The kind is the index, so the names must stay in the order of the enumerators, and a new
    // kind needs a name at the same place.
    std::wstring line = kNames[static_cast<size_t>(kind)];
    if (!objects.empty())
        line += xoFormat(L" %X", objects[0].handle().value());
    // This range depends on the order of the enumerators too. A right click lies outside it and is
    // described without its point.
    if (kind >= Kind::Move && kind <= Kind::Grip)
        line += xoFormat(L" %g,%g,%g", point.point.x, point.point.y, point.point.z);
    if (code)
        line += xoFormat(L" %d", code);
    return text.empty() ? line : line + L" " + text;
}

XoEdInputQueue& XoEdInputQueue::instance() {
    static XoEdInputQueue queue;
    return queue;
}

void XoEdInputQueue::feed(XoEdInputToken token) {
    if (token.kind == XoEdInputToken::Kind::Text && token.text.empty())
        return;
    // A line end fed just before a Tab is removed, so that the Tab follows the typed text
    // directly: LI\n becomes LI. The line end stays if it is the only unread character or if
    // another line end precedes it.
    if (token.kind == XoEdInputToken::Kind::Tab && !m_tokens.empty()) {
        std::wstring& typed = m_tokens.back().text;
        if (typed.size() > m_tokens.back().read + 1 && typed.ends_with(L'\n') && typed[typed.size() - 2] != L'\n')
            typed.pop_back();
    }
    m_tokens.push_back(std::move(token));
}

static bool isCommandEchoOff() {
    return XoRxVariablesDictionary::theDictionary()->getInt16(L"CMDECHO", 1) == 0;
}

XoEdInputQueue::Arguments* XoEdInputQueue::argumentsFor(const XoApDocument* document) const {
    // Searched from the back, so that the arguments registered last come first when calls for the
    // same document are nested.
    const auto found = std::find_if(m_arguments.rbegin(), m_arguments.rend(),
                                    [&](const Arguments* arguments) { return arguments->m_document == document; });
    return found == m_arguments.rend() ? nullptr : *found;
}

// Tells in advance whether the next answer will come without echo, and looks at the sources in the
// order of take(). A backslash at the front is a pause, which the user answers, so it is not
// silent. For sent text, the echo setting at the time of sending counts.
bool XoEdInputQueue::answersSilently(const XoApDocument* document) {
    if (const Arguments* arguments = argumentsFor(document);
        arguments && !arguments->m_isPausing && !arguments->isEmpty())
        return isCommandEchoOff() && arguments->m_items.front().text != L"\\";
    const SentText* const text = readableText(document);
    return text && text->isSilent;
}

void XoEdInputQueue::sendText(const XoApDocument* document, std::wstring_view text, bool echo) {
    DocumentInput& input = m_documents[document];
    const size_t frames = framesIn(document);
    const bool isSilent = !echo && isCommandEchoOff();
    // The innermost question was asked at the current depth of commands, so the text is meant as
    // its answer. At a greater depth, the text comes from a command that was started during the
    // question.
    if (!input.questions.empty() && input.questions.back() == frames) {
        input.forQuestion.push_back({std::wstring(text), kNoFrameLimit, echo, isSilent});
        return;
    }
    if (frames > 0) {  // A command handler is running.
        // Leading Escs can be read at once, while the rest waits for the command to end. If two
        // Escs and LINE are sent while one command runs, the Escs go to `forQuestion`, and LINE
        // goes to `later` with the limit 1.
        const size_t escapes = std::min(text.find_first_not_of(kEsc), text.size());
        if (escapes > 0)
            input.forQuestion.push_back({std::wstring(text.substr(0, escapes)), kNoFrameLimit, echo});
        text.remove_prefix(escapes);
    }
    if (!text.empty())
        input.later.push_back({std::wstring(text), frames > 0 ? frames : kNoFrameLimit, echo, isSilent});
}

// Texts that are used up stay in the lists until readableText() removes them, so the read
// positions decide. Text that is still held back counts as well.
bool XoEdInputQueue::hasSentText(const XoApDocument* document) const {
    const auto at = m_documents.find(document);
    const auto isLeft = [](const SentText& text) { return text.read < text.characters.size(); };
    return at != m_documents.end() &&
           (std::any_of(at->second.forQuestion.begin(), at->second.forQuestion.end(), isLeft) ||
            std::any_of(at->second.later.begin(), at->second.later.end(), isLeft));
}

XoEdInputItem XoEdInputQueue::take(const XoApDocument* document, Cut cut) {
    XoEdInputItem item;
    if (takeArgument(document, item))
        return item;
    if (!takeSent(document, cut, item) && isUsersDocument(document))
        takeToken(cut, item);
    // One answer ends the pause, and the next call reads from the arguments again. They are looked
    // up again here because takeToken() can run the supplier in between.
    if (Arguments* const arguments = argumentsFor(document); arguments && isAnswer(item))
        arguments->m_isPausing = false;
    return item;
}

bool XoEdInputQueue::takeArgument(const XoApDocument* document, XoEdInputItem& item) {
    if (!argumentsFor(document))
        return false;
    Arguments& arguments = *argumentsFor(document);
    while (!arguments.m_isPausing) {
        // The refill function gets a chance to add items before the arguments count as used up.
        if (arguments.m_items.empty() && arguments.m_refill)
            arguments.m_refill();
        if (arguments.m_items.empty())
            return false;
        item = arguments.takeFirst();
        item.isEchoed = m_isEchoing && !isCommandEchoOff();
        // A single backslash stands for a pause: the user or sent text answers in its place. The
        // item is reset because take() passes the same one on to the other sources.
        if (item.kind == XoEdInputItem::Kind::Text && item.text == L"\\") {
            item = {};
            arguments.m_isPausing = true;
        } else if (item.kind != XoEdInputItem::Kind::None) {
            return true;
        }
    }
    return false;
}

// Finds the sent text to read next and removes those that are used up. The result has at least one
// unread character, which takeItem() and takeBreak() rely on.
XoEdInputQueue::SentText* XoEdInputQueue::readableText(const XoApDocument* document) {
    const auto at = m_documents.find(document);
    if (at == m_documents.end())
        return nullptr;
    auto& [forQuestion, later, questions] = at->second;
    // A limit of 1 holds the text while one command runs and is lifted when none does. It is
    // lifted for good, so the number of frames may rise again afterwards.
    for (SentText& text : later) {
        if (framesIn(document) < text.frameLimit)
            text.frameLimit = kNoFrameLimit;  // Commands that start later can read it too.
    }
    // Answers to questions come first. Only the front of a list is checked, so a text that is held
    // back also holds those behind it, and their order is kept.
    for (auto* texts : {&forQuestion, &later}) {
        while (!texts->empty() && texts->front().read == texts->front().characters.size())
            texts->pop_front();
        if (!texts->empty() && texts->front().frameLimit == kNoFrameLimit)
            return &texts->front();
    }
    return nullptr;
}

bool XoEdInputQueue::takeSent(const XoApDocument* document, Cut cut, XoEdInputItem& item) {
    SentText* const text = readableText(document);
    if (!text)
        return false;
    item.source = XoEdInputItem::Source::Sent;
    item.isEchoed = text->echo;
    takeItem(text->characters, text->read, cut, item);
    return true;
}

const XoEdInputToken* XoEdInputQueue::nextToken(Wanted wanted) {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // What has been read must not be lost.
    // A supplier that returns true without feeding a token is asked again. False means that there
    // is no input for now.
    while (m_tokens.empty()) {
        if (!m_supplier || !m_supplier(wanted))
            return nullptr;
    }
    return &m_tokens.front();
}

bool XoEdInputQueue::takeToken(Cut cut, XoEdInputItem& item) {
    if (!nextToken())
        return false;
    XoEdInputToken& next = m_tokens.front();
    item.source = XoEdInputItem::Source::Typed;
    item.isEchoed = m_isEchoing;
    if (next.kind == XoEdInputToken::Kind::Text) {
        takeItem(next.text, next.read, cut, item);
        // A text token stays at the front until its last character is read, so that one typed line
        // can answer several prompts.
        if (next.read == next.text.size())
            m_tokens.pop_front();
        return true;
    }
    item.kind = next.kind == XoEdInputToken::Kind::Enter    ? XoEdInputItem::Kind::Empty
                : next.kind == XoEdInputToken::Kind::Cancel ? XoEdInputItem::Kind::Cancel
                                                            : XoEdInputItem::Kind::Token;
    item.token = std::move(next);
    m_tokens.pop_front();
    return true;
}

void XoEdInputQueue::dropLine() {
    // A position of 0 means that nothing of the front token has been read, so it belongs to new
    // input and must stay.
    if (m_tokens.empty() || m_tokens.front().read == 0)
        return;  // The line was used up.
    const XoEdInputToken& next = m_tokens.front();
    XoEdInputItem rest;
    // The character before the read position tells whether the line has ended. If A was taken from
    // A B\nC, that character is the blank, so B and the line end are dropped and C remains.
    if (kLineEnds.find(next.text[next.read - 1]) == kLineEnds.npos)
        takeToken(Cut::Line, rest);
}

bool XoEdInputQueue::takeBreak(const XoApDocument* document) {
    // Sent text comes before the user's keys here too. If it does not begin with an Esc, there is
    // no break, and the tokens are not looked at.
    if (SentText* const text = readableText(document)) {
        if (text->characters[text->read] != kEsc)
            return false;
        ++text->read;
        return true;
    }
    return takeKey(document, Wanted::Break, XoEdInputToken::Kind::Cancel);
}

bool XoEdInputQueue::takeTab(const XoApDocument* document) {
    // Waiting sent text is read before any key, so a Tab does not count until that text is used
    // up.
    return !readableText(document) && takeKey(document, Wanted::Tab, XoEdInputToken::Kind::Tab);
}

bool XoEdInputQueue::takeKey(const XoApDocument* document, Wanted key, XoEdInputToken::Kind kind) {
    // Only the front token is compared. A key behind other input is not found, and a token of
    // another kind stays in the queue.
    if (!isUsersDocument(document) || !nextToken(key) || m_tokens.front().kind != kind)
        return false;
    m_tokens.pop_front();
    return true;
}

// Remembers the depth of commands at which the question is asked, which sendText() compares with
// the current one. Questions of a document must end in the reverse order, because the destructor
// removes the last entry.
XoEdInputQueue::Question::Question(const XoApDocument* document) : m_document(document) {
    instance().m_documents[document].questions.push_back(framesIn(document));
}
XoEdInputQueue::Question::~Question() {
    // forget() or clear() may have removed the entry while the question was open, so it is looked
    // up again.
    const auto at = instance().m_documents.find(m_document);
    if (at != instance().m_documents.end() && !at->second.questions.empty())
        at->second.questions.pop_back();
}

bool XoEdInputQueue::isQuestionWaiting(const XoApDocument* document) const {
    const auto at = m_documents.find(document);
    return at != m_documents.end() && !at->second.questions.empty();
}

XoEdInputQueue::Arguments::Arguments(const XoApDocument* document, const resbuf* list, std::function<void()> refill)
    : m_document(document), m_refill(std::move(refill)) {
    add(list);
    // The queue keeps a pointer to this object until the destructor removes it, so the object must
    // stay at its address.
    instance().m_arguments.push_back(this);
}
XoEdInputQueue::Arguments::~Arguments() {
    std::erase(instance().m_arguments, this);
}

void XoEdInputQueue::Arguments::add(const resbuf* list) {
    for (; list; list = list->next) {
        XoEdInputItem item = itemOf(*list);
        const bool followsName = !m_items.empty() && m_items.back().kind == XoEdInputItem::Kind::Object;
        // The list end is required: a name and a point without it remain two separate answers.
        if (item.kind == XoEdInputItem::Kind::Point && followsName && list->next && list->next->type == XoRb::ListEnd)
            m_items.back().point = item.point;  // "(name point)" is an object that was picked at the point.
        else if (item.kind != XoEdInputItem::Kind::None)
            m_items.push_back(std::move(item));
    }
}

// The list must not be empty, which takeArgument() checks before the call.
XoEdInputItem XoEdInputQueue::Arguments::takeFirst() {
    XoEdInputItem item = std::move(m_items.front());
    m_items.pop_front();
    return item;
}

void XoEdInputQueue::reportMisuse(const std::wstring& what) {
    m_misuses.push_back(what);
    xoutPrint(L"\nInput does not fit: " + what);
}

// Drops the sent text and the open questions. Arguments for the document stay registered until
// they are destroyed.
void XoEdInputQueue::forget(const XoApDocument* document) {
    m_documents.erase(document);
}

// A function must not be called after the code of its library is gone, so tokens whose `look` lies
// in the library are dropped unread.
size_t XoEdInputQueue::removeThoseOf(const XoRxLibraryRange& library) {
    return library.clear(m_palette) + library.eraseFrom(m_tokens, &XoEdInputToken::look);
}

// Live Arguments objects are not touched, because they remove themselves. Without a supplier,
// nextToken() returns null as soon as the tokens are used up.
void XoEdInputQueue::clear() {
    m_tokens.clear();
    m_documents.clear();
    m_misuses.clear();
    m_supplier = {};
}
