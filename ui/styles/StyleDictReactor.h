// Relays what happens to one dictionary of styles.
#pragma once

#include "host/db/Reactors.h"
#include "system/text/Arrays.h"

class XoRxClass;

// Implemented by those who want to hear. One that throws hears nothing more.
class IZelStyleDictReactor {
public:
    virtual XoRxClass* styleClass() = 0;  // whose dictionary
    virtual void dictionaryClosed(XoDbObjectId dictionary) = 0;
    virtual void dictionaryModified(const XoDbObject* dictionary) = 0;  // null when somebody else announces the change

protected:
    ~IZelStyleDictReactor() = default;
};

class ZelStyleDictReactor : public XoDbObjectReactor {
public:
    // Attaches itself to the working drawing's dictionary when that exists; never later.
    explicit ZelStyleDictReactor(const XoRxClass* styleClass);

    void addListener(IZelStyleDictReactor* listener) { m_listeners.append(listener); }
    void removeListener(IZelStyleDictReactor* listener) { m_listeners.remove(listener); }
    bool hasListeners() const { return !m_listeners.isEmpty(); }

    void modified(const XoDbObject* dictionary) override;  // not while some commands edit styles on and on
    void objectClosed(XoDbObjectId dictionary) override;
    virtual void notifyModified();  // for those who changed styles

private:
    template <class Call>
    void tell(Call call);

    XoArray<IZelStyleDictReactor*> m_listeners;
};
