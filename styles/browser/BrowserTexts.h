// The numbers of the style browser's texts, which are stored in resources/strings/ZelCore80/styles.txt.
#pragma once

#include <cstdint>

namespace ZelBrowser {

// Numbers the browser's texts for zelText, which the context classes and their tables call to get
// display names and categories. The tables pair these values with member names, category orders
// and dictionary keys, so a changed number shows another text there without any compile error.
enum Text : int32_t {
    ImportStyles = 24517,
    BuildingSystems = 24522,
    Beam = 24523,
    Brace = 24524,
    Column = 24525,
    ContentLibrary = 24526,
    OpenDrawings = 24527,
    ProjectStandards = 24528,
    ApplyStyle = 24532,
    ApplySystemDefinition = 24533,
    ApplyRoutingPreference = 24534,
    OneOnUnusableLayer = 24537,
    SomeOnUnusableLayers = 24538,
    OneFailed = 24539,
    SomeFailed = 24540,
    Imported = 24543,
    ConduitSystem = 24544,
    ElectricalSystem = 24545,
    DuctSystem = 24546,
    PipeSystem = 24547,
    CableTraySystem = 24548,
    SchematicSystem = 24549,
    PlumbingSystem = 24550,
    ConduitPreference = 24551,
    DuctPreference = 24552,
    PipePreference = 24553,
    Hvac = 24554,
    Electrical = 24555,
    Piping = 24556,
    Schematic = 24557,
    Plumbing = 24558,
};

}  // namespace ZelBrowser
