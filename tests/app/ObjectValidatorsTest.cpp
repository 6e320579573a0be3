/*
 * Tests that validators registered under a name run in the order they were added, up to the first
 * that refuses, using a stub that counts its calls.
 */
#include "app/ObjectValidators.h"

#include "host/db/entities/Curve.h"
#include "host/db/entities/Lines.h"
#include "tests/support/TestHome.h"

using Volo::ErrorStatus;

namespace {

// Gives a fixed answer and counts how often it is asked and told to report.
struct Validator : ZelObjectValidator {
    explicit Validator(bool passes) : passes(passes) {}
    bool check(const XoDbObject*) override { return ++checks, passes; }
    void report() override { ++reports; }
    bool passes;
    int checks = 0, reports = 0;
};

}  // namespace

TEST(ObjectValidators, RunUntilOneFails) {
    ZelObjectValidatorManager manager;
    const XoDbObject object;
    Validator accepting(true), refusing(false), last(true);
    // A name without validators accepts the object.
    EXPECT_TRUE(manager.validate(L"Width", &object));
    for (Validator* validator : {&accepting, &refusing, &last})
        EXPECT_EQ(manager.addValidator(L"Width", validator), ErrorStatus::Ok);
    // The same validator can't be added twice under one name.
    EXPECT_EQ(manager.addValidator(L"Width", &last), ErrorStatus::DuplicateKey);
    EXPECT_EQ(manager.addValidator(nullptr, &last), ErrorStatus::MissingArgument);

    EXPECT_FALSE(manager.validate(L"Width", &object));
    EXPECT_EQ(accepting.checks, 1);
    EXPECT_EQ(refusing.reports, 1);
    // The refusal before it ended the run, so the last validator was never asked.
    EXPECT_EQ(last.checks, 0);
    EXPECT_FALSE(manager.validate(L"Width", nullptr));
    // Names are case-sensitive: "width" has no validators and passes.
    EXPECT_TRUE(manager.validate(L"width", &object));

    EXPECT_EQ(manager.removeValidator(L"width", &refusing), ErrorStatus::KeyNotFound);
    EXPECT_EQ(manager.removeValidator(L"Width", &refusing), ErrorStatus::Ok);
    EXPECT_EQ(manager.removeValidator(L"Width", &refusing), ErrorStatus::KeyNotFound);
    // Only the two accepting validators remain.
    EXPECT_TRUE(manager.validate(L"Width", &object));
}
