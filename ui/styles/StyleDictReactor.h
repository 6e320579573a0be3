// Notifies listeners of changes to one dictionary of styles.
#pragma once

#include "host/db/Reactors.h"
#include "system/text/Arrays.h"

class XoRxClass;
class XoRxLibraryRange;

// Implemented by the listeners. A listener that throws an exception is removed.
class IZelStyleDictReactor {
public:
    virtual XoRxClass* styleClass() = 0;  // the class whose dictionary it observes
    virtual void dictionaryClosed(XoDbObjectId dictionary) = 0;
    virtual void dictionaryModified(const XoDbObject* dictionary) = 0;  // null if notifyModified reports the change

protected:
    ~IZelStyleDictReactor() = default;
};

class ZelStyleDictReactor : public XoDbObjectReactor {
public:
    // Attaches itself to the working drawing's dictionary. If that doesn't exist yet, the listeners will never be
    // notified of changes to it.
    explicit ZelStyleDictReactor(const XoRxClass* styleClass);

    void addListener(IZelStyleDictReactor* listener) { m_listeners.append(listener); }
    void removeListener(IZelStyleDictReactor* listener) { m_listeners.remove(listener); }
    bool hasListeners() const { return !m_listeners.isEmpty(); }
    size_t removeThoseOf(const XoRxLibraryRange& library);

    // Ignored during some commands that change styles repeatedly.
    void modified(const XoDbObject* dictionary) override;
    void objectClosed(XoDbObjectId dictionary) override;
    virtual void notifyModified();  // for code that has changed styles

private:
    template <class Call>
    void notifyListeners(Call call);

    XoArray<IZelStyleDictReactor*> m_listeners;
};
