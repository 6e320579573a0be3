// Tries each treatment on each kind of object. To run a single treatment:
//
//   TREATMENT=undo ./test objects -R Mask
#include <cstdlib>

#include "tests/objects/Trial.h"

using EveryKind = Trial;

TEST_P(EveryKind, SurvivesEveryTreatment) {
    make();
    EXPECT_NE(description().find(GetParam().result), std::string::npos) << description();
    script("SAVEAS\nC:\\made.dwg\n%close");
    const char* const only = std::getenv("TREATMENT");
    for (const Treatment& treatment : kTreatments)
        if (!only || treatment.name == only)
            tryTreatment(treatment);
}

INSTANTIATE_TEST_SUITE_P(Objects, EveryKind, testing::ValuesIn(kObjectKinds),
                         [](const auto& info) { return info.param.name; });
