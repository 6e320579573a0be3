// A running program with the product's modules, in which a treatment is tried on a kind of object. It is driven by
// scripts, and it describes drawings by what "%show" prints and by what the objects draw.
#pragma once

#include "tests/objects/ObjectKind.h"
#include "tests/objects/ScriptedProgram.h"
#include "tests/support/Picture.h"

class Trial;

struct Treatment {
    std::string_view name;
    void (*apply)(Trial&);
};

class Trial : public ScriptedProgram, public testing::WithParamInterface<ObjectKind> {
public:
    void tryTreatment(const Treatment& treatment);

    void make();      // In a new drawing.
    void makeHere();  // In the current drawing, in its user coordinate system.
    void openMade();  // Opens C:\made.dwg, which holds them unchanged.

    // Describes each object of the model in detail. Handles are replaced by positions, so copies have equal
    // descriptions.
    std::string description();
    // The same, followed by a description of the drawing after each of the objects was moved alone. It shows which
    // objects follow which.
    std::string behaviour();
    // What the model shows from a direction, after a transformation.
    Picture picture(const XoGeVector3d& direction = XoGeVector3d::kZAxis, const XoGeMatrix3d& transform = {});
    void expectDescription(const std::string& expected);
    void expectBehaviour(const std::string& expected);
    void expectPicture(const Picture& expected, const XoGeVector3d& direction = XoGeVector3d::kZAxis);

    int objectCount();
    int undoSteps() const;
    int blocksWithoutReferences();
    // The names of its blocks, styles, definitions and so on.
    static std::set<std::string> recordsIn(const wchar_t* file);

private:
    bool isCompared(std::string_view line) const;
    void expectSameText(const std::string& expected, const std::string& actual) const;

    std::string_view m_treatment;
};

extern const std::vector<Treatment> kTreatments;
