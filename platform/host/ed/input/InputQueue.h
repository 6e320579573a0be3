// The queue of user input. It holds the tokens that a script, a test or the terminal feeds, and the text that menus and
// code send to documents. Only XoEdInputWait and the idle command line read from it.
//
// Text is split into items at blanks and line breaks. An item that begins with "(" extends to the closing bracket. If
// the drawing shows lengths with fractions, one such as 5'-3 1/2" is a single item. An empty item means Enter, and
// character 3 means Esc.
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
class XoRxLibraryRange;
struct resbuf;

// A position of the cursor: a world point, or two UCS coordinates at the current elevation.
struct XoEdCursorPoint {
    XoEdCursorPoint() = default;
    XoEdCursorPoint(const XoGePoint3d& world) : point(world) {}
    XoEdCursorPoint(double x, double y) : point(x, y, 0), isOnUcsPlane(true) {}
    XoEdCursorPoint(double x, double y, double z) : point(x, y, z) {}

    XoGePoint3d point;
    bool isOnUcsPlane = false;
};

// One action of the user. Create tokens with the static functions below.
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

    static XoEdInputToken typed(const std::wstring& characters);  // Include "\n" for Enter.
    static XoEdInputToken enter();
    static XoEdInputToken cancel();
    static XoEdInputToken move(const XoEdCursorPoint& to);
    // Moves the cursor and keeps it there, so that tooltips appear.
    static XoEdInputToken rest(const XoEdCursorPoint& at);
    static XoEdInputToken click(const XoEdCursorPoint& at);
    // A click that must hit this object, or with a marker this part of it. Otherwise the input is reported as misuse.
    static XoEdInputToken pick(XoDbObjectId object, const XoEdCursorPoint& at, int64_t marker = 0);
    // Drawn to the left, it is a crossing window.
    static XoEdInputToken window(const XoEdCursorPoint& from, const XoEdCursorPoint& to);
    static XoEdInputToken grip(XoDbObjectId object, const XoEdCursorPoint& at, bool addToHot = false);
    static XoEdInputToken keyDown(int32_t key);
    static XoEdInputToken keyUp(int32_t key);
    static XoEdInputToken tab();
    static XoEdInputToken rightClick(const XoEdCursorPoint& at);
    static XoEdInputToken menu(int32_t command);
    static XoEdInputToken menu(const std::wstring& itemText);
    static XoEdInputToken select(const XoDbObjectIdArray& objects);
    static XoEdInputToken palette(const std::wstring& property, const std::wstring& value);
    static XoEdInputToken probe(std::function<void()> look);  // Calls `look` when all earlier input has been used.

    std::wstring describe() const;  // for messages about a token that does not fit

    Kind kind = Kind::Text;
    std::wstring text;  // characters, text of a menu item, property
    size_t read = 0;    // The number of characters that have been used.
    std::wstring value;
    XoEdCursorPoint point, second;
    XoDbObjectIdArray objects;
    int64_t marker = 0;
    int32_t code = 0;  // key, menu command
    bool isAdding = false;
    std::function<void()> look;
};

// One item of input, as prompts and the command line get it.
struct XoEdInputItem {
    enum class Kind {
        None,    // There is no more input.
        Text,    // An item, or the rest of the line.
        Empty,   // Enter
        Cancel,  // Esc
        Token,   // Any input that is not typed.
        Point,   // A UCS point passed by code.
        Object   // An entity or a selection set passed by code.
    };
    enum class Source { Code, Sent, Typed };

    Kind kind = Kind::None;
    Source source = Source::Typed;
    bool isEchoed = false;  // The reader prints the text.
    std::wstring text;
    XoEdInputToken token;
    XoGePoint3d point;
    XoDbEntityName name;  // The name of an entity or of a selection set.
    bool isSelectionSet = false;
};

class XoEdInputQueue {
public:
    static XoEdInputQueue& instance();

    // A Tab that directly follows typed text replaces the Enter at the end of that text.
    void feed(XoEdInputToken token);
    // Called whenever the tokens are used up, to feed more: the next line of a script, or input from the terminal.
    // Returns whether it fed any tokens. It may wait for the user only if an answer is wanted. A break is wanted while
    // a command is at work, before the next line of a script.
    enum class Wanted { Answer, Tab, Break };
    using Supplier = std::function<bool(Wanted wanted)>;
    void setSupplier(Supplier supplier) { m_supplier = std::move(supplier); }
    // Sends text to one document. If a prompt is waiting there, the text is its next input, ahead of the user's. If a
    // command handler sends it, the text is read after that command has returned; only Esc characters at its start
    // already cancel the command's next prompt.
    void sendText(const XoApDocument* document, std::wstring_view text, bool echo = false);
    bool hasSentText(const XoApDocument* document) const;

    enum class Cut { Item, Point, Line };  // Point: for prompts that take points. Line: if the answer can have blanks.
    // Takes the next input for a document: first the arguments of a command that code runs there, then text that was
    // sent to it, and then, if it is the active document, the next token.
    XoEdInputItem take(const XoApDocument* document, Cut cut = Cut::Item);
    void dropLine();  // Drops what is left of a typed line of which an item has been taken.
    // These take the next input only if it is Esc or Tab, and return whether it was. They do not wait for the user.
    bool takeBreak(const XoApDocument* document);
    bool takeTab(const XoApDocument* document);

    // Declares that a prompt is waiting, for as long as the object exists, so that text sent meanwhile reaches it.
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

    // The arguments of a command that code runs. While the object exists, they are used before all other input.
    // `refill` is called when they are used up, and can add more. If it adds none, the user answers.
    class Arguments {
    public:
        Arguments(const XoApDocument* document, const resbuf* list, std::function<void()> refill = {});
        ~Arguments();
        Arguments(const Arguments&) = delete;
        Arguments& operator=(const Arguments&) = delete;
        void add(const resbuf* list);
        bool isEmpty() const { return m_items.empty(); }
        XoEdInputItem takeFirst();  // The name of the command.

    private:
        friend class XoEdInputQueue;
        const XoApDocument* m_document;
        std::deque<XoEdInputItem> m_items;
        std::function<void()> m_refill;
        bool m_isPausing = false;  // The user must answer before the next argument is used.
    };

    // Applies a change that the user makes in the properties palette. Returns false if it was not accepted.
    using PaletteHandler = std::function<bool(const std::wstring& property, const std::wstring& value)>;
    void setPalette(PaletteHandler handler) { m_palette = std::move(handler); }
    bool changeProperty(const std::wstring& property, const std::wstring& value) const {
        return m_palette && m_palette(property, value);
    }

    // Reports input that the current prompt cannot use. It is printed, and the script or test fails.
    void reportMisuse(const std::wstring& what);
    const std::vector<std::wstring>& misuses() const { return m_misuses; }
    // Whether typed text is printed. Off at a terminal, which does that itself.
    void setEcho(bool on) { m_isEchoing = on; }

    // Returns true if the next answer comes from code that switched CMDECHO off, so that no prompt should be printed.
    bool answersSilently(const XoApDocument* document);

    void forget(const XoApDocument* document);              // Called when the document closes.
    size_t removeThoseOf(const XoRxLibraryRange& library);  // Returns how many functions those were.
    void clear();

private:
    static constexpr size_t kNoFrameLimit = std::numeric_limits<size_t>::max();
    struct SentText {
        std::wstring characters;
        size_t frameLimit;  // The text can be read when fewer frames than this are running in the document.
        bool echo;
        bool isSilent = false;  // It was sent without echo while CMDECHO was 0.
        size_t read = 0;
    };
    struct DocumentInput {
        std::deque<SentText> forQuestion, later;
        std::vector<size_t> questions;  // For each waiting prompt, the number of frames when it began; innermost last.
    };

    Arguments* argumentsFor(const XoApDocument* document) const;  // The innermost ones; null without any.
    bool takeArgument(const XoApDocument* document, XoEdInputItem& item);
    bool takeSent(const XoApDocument* document, Cut cut, XoEdInputItem& item);
    bool takeToken(Cut cut, XoEdInputItem& item);
    bool takeKey(const XoApDocument* document, Wanted key, XoEdInputToken::Kind kind);
    SentText* readableText(const XoApDocument* document);             // Returns null if there is none.
    const XoEdInputToken* nextToken(Wanted wanted = Wanted::Answer);  // Returns null if there is no more input.

    std::deque<XoEdInputToken> m_tokens;
    Supplier m_supplier;
    PaletteHandler m_palette;
    std::map<const XoApDocument*, DocumentInput> m_documents;
    std::vector<Arguments*> m_arguments;  // innermost last
    std::vector<std::wstring> m_misuses;
    bool m_isEchoing = true;
};
