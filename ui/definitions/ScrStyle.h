// The base of the editors that manage one dictionary of definitions on the command line: New, Copy, Edit, Purge and
// "?". A subclass implements the editing of one definition.
//
// Definitions are passed by id, so that none is open while the user answers a question.
#pragma once

#include <functional>
#include <optional>
#include <span>

#include "base/data/Dictionaries.h"
#include "ui/cmd/keywords/KeywordTexts.h"

class ZelUiScrStyle {
public:
    struct Name {
        ZelRmCString key;    // in the dictionary
        ZelRmCString typed;  // shown in messages; differs from the key only if display names are used
        XoDbObjectId id{};   // set for an existing definition
    };
    struct Keyword {
        Zelu::KeywordRow keyword;
        std::function<void()> run;
    };

    // With `displayNames`, the user knows definitions by free-form names, from which their keys are made. The type name
    // precedes the list of keywords; by default, it is "Definitions".
    ZelUiScrStyle(std::unique_ptr<ZelDbDefDictionary> dictionary, bool displayNames, const wchar_t* typeName = nullptr);
    virtual ~ZelUiScrStyle() = default;

    virtual void edit(XoDbObjectId definition) = 0;
    virtual std::unique_ptr<ZelDbDefDictionary> createDictionary(XoDbDatabase* db) const = 0;

    void run();

    // --- The keywords ---
    XoDbObjectId newDefinition();  // null if none was made
    void copyDefinition();
    void editDefinition();
    void purgeDefinitions();
    void listDefinitions() const;

    // --- Steps for subclasses. Both return InvalidInput if the user cancels or the name is refused. ---
    Volo::ErrorStatus editName(XoDbObjectId definition);
    Volo::ErrorStatus editDescription(XoDbObjectId definition);
    // Asks for keywords until the user gives none. The message has a placeholder for their list.
    static void runKeywords(const ZelRmCString& message, std::span<const Keyword> keywords);

    // Asks until the name is usable. An empty answer or "?" lists the definitions. Returns nothing after a cancel.
    std::optional<Name> askName(const ZelRmCString& message, bool mustExist) const;
    // Finds a definition by its display name, and lets the user choose if there are several. Returns InvalidInput if
    // there is none, and NullObjectId if the user cancels.
    Volo::ErrorStatus selectMatching(const ZelRmCString& text, XoDbObjectId& id) const;
    bool hasDisplayName(const ZelRmCString& text) const;
    void purgeMatching(const XoDbObjectIdArray& candidates, const ZelRmCString& pattern, bool verify);
    static Volo::ErrorStatus repairName(ZelRmCString& name);  // makes it a valid symbol name

protected:
    ZelDbDefDictionary& dictionary() const { return *m_dictionary; }

private:
    bool acceptsExistingName(Name& name) const;
    bool acceptsNewName(Name& name) const;
    Volo::ErrorStatus storeDisplayName(XoDbObjectId definition, const Name& name) const;

    std::unique_ptr<ZelDbDefDictionary> m_dictionary;
    bool m_displayNames;
    ZelRmCString m_typeName;
};
