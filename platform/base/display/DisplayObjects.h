// The records that decide how a drawing shows the product's objects. A configuration names a display set for each view
// direction, a set lists representations, and a representation is one way to draw the objects of a class.
#pragma once

#include <array>
#include <map>

#include "base/data/Dictionaries.h"
#include "host/ge/PointsAndVectors.h"

class ZelDbDispProps;
class ZelDispItem;
class ZelDbEntity;
class ZelStreamVolo;

// Counts the changes of these records, so that what is derived from them can be kept while they stay the same.
class ZelDisplayRecord : public ZelDbDictRecord {
public:
    // Increases with each change of such a record in any drawing, also when one is added, erased, read or undone.
    static uint64_t changeCount() { return s_changeCount; }

protected:
    static void countChange() { ++s_changeCount; }

    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override {
        countChange();
        return ZelDbDictRecord::fileIn(filer);
    }
    void subAppended() override { countChange(); }
    Volo::ErrorStatus subErase(bool) override {
        countChange();
        return Volo::ErrorStatus::Ok;
    }
    void subRestored() override { countChange(); }

private:
    static uint64_t s_changeCount;
};

class ZelDbDispRep : public ZelDisplayRecord {
    XO_CLASS(ZelDbDispRep)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_DISP_REPS";
    enum class View : int32_t { Plan, Model };  // Plan: lines, seen from above. Model: a body.

    explicit ZelDbDispRep(const wchar_t* servedClass = L"", View view = View::Model)
        : m_servedClass(servedClass), m_view(view) {}

    const ZelRmCString& servedClass() const { return m_servedClass; }
    View view() const { return m_view; }
    virtual bool worksWith(const XoRxClass* objectClass) const;  // whether it is the served class or derived from it
    // Draws the entity's components for this representation, in own coordinates. The caller must push their transform.
    virtual void draw(const ZelDbEntity& entity, ZelStreamVolo& stream) const;
    // Appends the entity's components, with the looks of the display properties that are in force for it.
    void collectItems(const ZelDbEntity& entity, std::vector<std::unique_ptr<ZelDispItem>>& items) const;

    // The default display properties are created when the representation is added to a drawing.
    XoDbObjectId defaultPropsId() const { return m_defaultProps; }
    // Creates them if they are missing, as in drawings of an earlier release. This object must be open for write.
    Volo::ErrorStatus addDefaultProps();
    virtual std::unique_ptr<ZelDbDispProps> newDisplayProps() const;
    // Returns new display properties that are prepared for the drawing and tied to this representation.
    std::unique_ptr<ZelDbDispProps> preparedDisplayProps() const;

protected:
    void subAppended() override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    ZelRmCString m_servedClass;
    View m_view;
    XoDbObjectId m_defaultProps;
};

class ZelDbDispRepSet : public ZelDisplayRecord {
    XO_CLASS(ZelDbDispRepSet)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_DISP_REP_SETS";
    const XoDbObjectIdArray& repIds() const { return m_representations; }
    XoDbObjectIdArray repIdsFor(const XoRxClass* objectClass) const;  // in the set's order
    bool has(XoDbObjectId representation) const { return m_representations.contains(representation); }
    Volo::ErrorStatus add(XoDbObjectId representation);     // AlreadyThere if the set has it
    Volo::ErrorStatus remove(XoDbObjectId representation);  // NotThere if the set doesn't have it

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectIdArray m_representations;
    // By class name, as it was at a change count. Every entity that is drawn asks for this.
    mutable std::map<std::wstring, XoDbObjectIdArray> m_serving;
    mutable uint64_t m_servingSince = 0;
};

class ZelDbDispRepConfig : public ZelDisplayRecord {
    XO_CLASS(ZelDbDispRepConfig)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_DISP_REP_CONFIGURATIONS";
    // Directions from the target towards the viewer.
    enum Direction : int { kTop, kBottom, kFront, kBack, kLeft, kRight, kDirections };

    // Returns the set for this direction if it is one of the main directions and has its own, or else the default set.
    XoDbObjectId setIdFor(const XoGeVector3d& direction) const;
    XoDbObjectId defaultSetId() const { return m_default; }
    Volo::ErrorStatus setDefaultSetId(XoDbObjectId set);
    XoDbObjectId setId(Direction direction) const { return m_sets[direction]; }  // null means the default set
    Volo::ErrorStatus setSetId(Direction direction, XoDbObjectId set);
    // Whether this is the drawing's current configuration. The display manager keeps exactly one of them current.
    bool isCurrent() const { return m_isCurrent; }
    Volo::ErrorStatus setCurrent(bool isCurrent);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectId m_default;
    std::array<XoDbObjectId, kDirections> m_sets;
    bool m_isCurrent = false;
};

// A representation that every drawing with display configurations has. Each is defined as a static object:
//   static const ZelStandardRepresentation kPlan(L"WallPlan", ZelStandardRepresentation::kPlanSet, [] { ... });
class ZelStandardRepresentation {
public:
    enum Sets : uint32_t { kPlanSet = 1, kModelSet = 2, kSectionSet = 4 };
    using Maker = ZelDbDispRep* (*)();
    ZelStandardRepresentation(const wchar_t* name, uint32_t sets, Maker make);
    ZelStandardRepresentation(const ZelStandardRepresentation&) = delete;
    ~ZelStandardRepresentation();

    const wchar_t* name;
    uint32_t sets;
    Maker make;

    static const std::vector<const ZelStandardRepresentation*>& all();
};
