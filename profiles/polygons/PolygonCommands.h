// The polygon commands and the context menu of polygons.
#pragma once

#include "ui/cmd/CommandGroup.h"

class XoGeMatrix3d;
class ZelDbPolygon;
class ZelGeProfile;
class ZelStrObjIdList;

class ZelUiCmdPolygon : public ZelUiCmd {
public:
    using ZelUiCmd::addMenuImages;
    using ZelUiCmd::getContextMenu;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;
    int onMenuCommand(int32_t item) override;
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db) override;  // Makes it a square.
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, ZelUiCmdMenuImages& images) override;

    // --- PolygonCommands.cpp ---
    static void polygon();  // Offers the other commands as keywords.
    static void polygonAdd();
    static void polygonAddSelected();
    static void polygonProps();
    static void polygonModifyCmdLine();
    // These two return false if the user selects nothing or cancels.
    static bool selectPolygon(int32_t message, XoDbObjectId& id, bool takesPickfirst = true);
    static bool selectPolygons(XoDbObjectIdArray& ids);

    // --- PolygonOperations.cpp ---
    static void polygonOp();  // Offers the operations as keywords.
    static void polygonOpTrim();
    static void polygonOpDivide();
    static void polygonOpJoin();
    static void polygonOpSubtract();
    static void polygonOpIntersect();
    // Gives the profile, which is in the polygon's coordinates, to the polygon itself (`reuse`) or to a new copy of it.
    // A copy has its location at the profile's first vertex. The polygon keeps its own, since tags and other objects
    // follow it. Returns NullProfile for null.
    static Volo::ErrorStatus applyProfile(ZelDbPolygon& polygon, const ZelGeProfile* profile, bool reuse);
    // Makes one polygon for each separate area of the profile. Only the first area may reuse `polygon`. The new ones
    // get its place in the draw order.
    static Volo::ErrorStatus applyProfilePieces(ZelDbPolygon& polygon, const ZelGeProfile* profile, bool reuseFirst);

    // --- PolygonConversions.cpp ---
    static void polygonConvert();
    static void polygonConvertCmdLine();
    static void polygonToolToPline();
    static void polygonAsPolyline();
    // Appends a polyline for each ring of the profile, and returns their number.
    static int appendPolylines(const ZelGeProfile& profile, const XoGeMatrix3d& toWorld);
    // The dialog form shows the new polygons in the properties palette, the command-line form asks for their style.
    static void convert(bool isDialogForm);
    static int askConversionTarget(int32_t& target);  // Returns a PromptResult.
    // Asks for polylines and converts them to copies of `pattern`. Without `isStyled` the pattern's style is kept.
    // Returns false if it has converted none.
    static bool convertPolylines(bool showsPalette, const ZelDbPolygon& pattern, bool isStyled);
    // Appends the ids of the converted sources to `converted`. With `replaces`, the polygons take the places and ids of
    // their sources, except for those on locked layers. Prints how many objects were left out. Returns InvalidInput,
    // and converts nothing, if the user names no style.
    static Volo::ErrorStatus convertObjectsToPolygons(const XoDbObjectIdArray& sources, XoDbObjectIdArray& converted,
                                                      const ZelDbPolygon& pattern, bool showsPalette, bool isStyled,
                                                      bool replaces = false);
    // Returns InvalidInput after a cancel or an unknown name. Leaves `style` unchanged in a drawing without styles.
    static Volo::ErrorStatus askPolygonStyle(XoDbObjectId& style);
    static void getPolygonStyles(ZelStrObjIdList& styles);  // Lists those of the working drawing.

    // --- profiles/definitions/PolygonsAndProfiles.cpp ---
    static void polygonAsProfile();
    // Asks for a profile definition and places one polygon of its shape, in all else like the pattern.
    static void convertProfileDefinition(bool isDialogForm, const ZelDbPolygon& pattern);

    // --- profiles/vertices ---
    static void polygonVertex();  // Offers the next two as keywords.
    static void polygonAddVertex();
    static void polygonRemoveVertex();
    static void polygonHideEdge();
    static void polygonShowEdge();
    static void editEdgeVisibility(bool hide);
};
