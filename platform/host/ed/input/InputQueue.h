// What the user does, in order: the tokens that a script, a test or the terminal feeds, and the text that menus and
// code send to documents. XoEdInputWait and the idle command line take from here, nobody else does.
//
// Text, typed or sent, is cut into items at blanks and line breaks; an item that begins with "(" goes on to its closing
// bracket. An empty item is Enter, character 3 is Esc.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <limits>
#include <map>
#include <string>
#include <vector>

#include "host/db/EntityName.h"
#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"

class XoApDocument;
struct resbuf;

// Where the cursor is: a world point, or two numbers that mean a point of the current UCS plane at the current
// elevation.
struct XoEdCursorPoint {
    XoEdCursorPoint() = default;
    XoEdCursorPoint(const XoGePoint3d& world) : point(world) {}
    XoEdCursorPoint(double x, double y) : point(x, y, 0), isOnUcsPlane(true) {}
    XoEdCursorPoint(double x, double y, double z) : point(x, y, z) {}

    XoGePoint3d point;
    bool isOnUcsPlane = false;
};

// One thing the user does. The named makers tell what each kind holds.
class XoEdInputToken {
public:
    enum class Kind {
        Text,
        Enter,
        Cancel,
        Move,
        Rest,
        Click,
        Pick,
        Window,
        Grip,
        KeyDown,
        KeyUp,
        Tab,
        RightClick,
        Menu,
        Select,
        Palette,
        Probe
    };

    static XoEdInputToken typed(const std::wstring& characters);  // a line ends with "\n"
    static XoEdInputToken enter();
    static XoEdInputToken cancel();
    static XoEdInputToken move(const XoEdCursorPoint& to);
    static XoEdInputToken rest(const XoEdCursorPoint& at);  // as move, and the cursor stays: tooltips come
    static XoEdInputToken click(const XoEdCursorPoint& at);
    // A click that must hit exactly this object, or with a marker this part of it.
    static XoEdInputToken pick(XoDbObjectId object, const XoEdCursorPoint& at, int64_t marker = 0);
    static XoEdInputToken window(const XoEdCursorPoint& from, const XoEdCursorPoint& to);  // to the left: crossing
    static XoEdInputToken grip(XoDbObjectId object, const XoEdCursorPoint& at, bool addToHot = false);
    static XoEdInputToken keyDown(int32_t key);
    static XoEdInputToken keyUp(int32_t key);
    static XoEdInputToken tab();
    static XoEdInputToken rightClick(const XoEdCursorPoint& at);
    static XoEdInputToken menu(int32_t command);
    static XoEdInputToken menu(const std::wstring& itemText);
    static XoEdInputToken select(const XoDbObjectIdArray& objects);
    static XoEdInputToken palette(const std::wstring& property, const std::wstring& value);
    static XoEdInputToken probe(std::function<void()> look);  // runs when its turn comes; answers nothing

    std::wstring describe() const;  // for messages about a token that does not fit

    Kind kind = Kind::Text;
    std::wstring text;  // characters, text of a menu item, property
    size_t read = 0;    // how many of the characters were taken
    std::wstring value;
    XoEdCursorPoint point, second;
    XoDbObjectIdArray objects;
    int64_t marker = 0;
    int32_t code = 0;  // key, menu command
    bool isAdding = false;
    std::function<void()> look;
};

// One answer, as a question or the command line gets it.
struct XoEdInputItem {
    enum class Kind {
        None,    // nothing is left
        Text,    // one item, or the rest of the line
        Empty,   // Enter
        Cancel,  // Esc
        Token,   // anything that is not typed
        Point,   // a UCS point handed over by code
        Object   // an entity or a selection set handed over by code
    };
    enum class Source { Code, Sent, Typed };

    Kind kind = Kind::None;
    Source source = Source::Typed;
    bool isEchoed = false;  // whoever reads it prints it
    std::wstring text;
    XoEdInputToken token;
    XoGePoint3d point;
    XoDbEntityName name;  // of an entity, or of a selection set
    bool isSelectionSet = false;
};

class XoEdInputQueue {
public:
    static XoEdInputQueue& instance();

    // A Tab fed right after typed text ends that text in place of its Enter.
    void feed(XoEdInputToken token);
    // Asked for more whenever the tokens are used up: the next line of a script, or what is typed at the terminal. With
    // `mayWait` false it must not wait for the user. Answers whether it fed something.
    using Supplier = std::function<bool(bool mayWait)>;
    void setSupplier(Supplier supplier) { m_supplier = std::move(supplier); }
    // Text for one document. While a question of that document waits it is the question's next input, ahead of
    // everything; sent by a handler at work it is read when the running command has returned. Only the Esc characters
    // at its start reach that command's next question.
    void sendText(const XoApDocument* document, std::wstring_view text, bool echo = false);
    bool hasSentText(const XoApDocument* document) const;

    enum class Cut { Item, Line };  // Line: a question for text that may hold blanks
    // The next thing for a document: arguments of the command that code started there, text sent to it, then, when it
    // is the current one, the next token.
    XoEdInputItem take(const XoApDocument* document, Cut cut = Cut::Item);
    // Whether the next thing is there already and is Esc, or Tab: takes it.
    bool takeBreak(const XoApDocument* document);
    bool takeTab(const XoApDocument* document);

    // Questions announce themselves, so that text sent meanwhile reaches them.
    class Question {
    public:
        explicit Question(const XoApDocument* document);
        ~Question();
        Question(const Question&) = delete;
        Question& operator=(const Question&) = delete;

    private:
        const XoApDocument* m_document;
    };
    bool isQuestionWaiting(const XoApDocument* document) const;

    // Arguments of a command started by code: the first source while the scope lives. `refill` is called when they are
    // used up and may add more; without it, or when it adds none, the user answers.
    class Arguments {
    public:
        Arguments(const XoApDocument* document, const resbuf* list, std::function<void()> refill = {});
        ~Arguments();
        Arguments(const Arguments&) = delete;
        Arguments& operator=(const Arguments&) = delete;
        void add(const resbuf* list);
        bool isEmpty() const { return m_items.empty(); }
        XoEdInputItem takeFirst();  // a command's name

    private:
        friend class XoEdInputQueue;
        const XoApDocument* m_document;
        std::deque<XoEdInputItem> m_items;
        std::function<void()> m_refill;
        bool m_isPausing = false;  // the user's next answer comes first
    };

    // Who puts a property that the user changes in the palette through; false: nobody takes it.
    using PaletteHandler = std::function<bool(const std::wstring& property, const std::wstring& value)>;
    void setPalette(PaletteHandler handler) { m_palette = std::move(handler); }
    bool changeProperty(const std::wstring& property, const std::wstring& value) const {
        return m_palette && m_palette(property, value);
    }

    // A token that cannot be used where it stands: printed, and the run counts as failed.
    void reportMisuse(const std::wstring& what);
    const std::vector<std::wstring>& misuses() const { return m_misuses; }
    void setEcho(bool on) { m_isEchoing = on; }  // of what is typed; on at first, off where a terminal does it

    // Returns true if the next answer comes from code that switched CMDECHO off, so that no prompt should be printed.
    bool answersSilently(const XoApDocument* document);

    void forget(const XoApDocument* document);  // it closes
    void clear();

private:
    static constexpr size_t kAtOnce = std::numeric_limits<size_t>::max();
    struct SentText {
        std::wstring characters;
        size_t below;  // readable once fewer frames than this run in the document
        bool echo;
        bool isSilent = false;  // It was sent without echo while CMDECHO was 0.
        size_t read = 0;
    };
    struct DocumentInput {
        std::deque<SentText> forQuestion, later;
        std::vector<size_t> questions;  // frames that ran when each question began, innermost last
    };

    bool takeArgument(const XoApDocument* document, XoEdInputItem& item);
    bool takeSent(const XoApDocument* document, Cut cut, XoEdInputItem& item);
    bool takeToken(Cut cut, XoEdInputItem& item);
    bool takeKind(const XoApDocument* document, XoEdInputToken::Kind kind);
    SentText* readableText(const XoApDocument* document);  // null without any
    const XoEdInputToken* nextToken(bool mayWait = true);  // null when the user has nothing more

    std::deque<XoEdInputToken> m_tokens;
    Supplier m_supplier;
    PaletteHandler m_palette;
    std::map<const XoApDocument*, DocumentInput> m_documents;
    std::vector<Arguments*> m_arguments;  // innermost last
    std::vector<std::wstring> m_misuses;
    bool m_isEchoing = true;
};
