/*
 * Registers small classes at run time and checks how they are found by name, created, cast,
 * extended and retired. The tests share one process-wide registry, and the first test expects Dog
 * to be unregistered at its start, so no test that runs earlier may register Dog.
 */
#include "host/rx/Class.h"

#include <gtest/gtest.h>

namespace {

class Animal : public XoRxObject {
    XO_CLASS(Animal)
};
class Dog : public Animal {
    XO_CLASS(Dog)
};
XO_CLASS_BODY(Animal, XoRxObject, nullptr)
XO_CLASS_BODY(Dog, Animal, &xorxMake<Dog>)

TEST(RuntimeClass, IsFoundOnceRegistered) {
    EXPECT_EQ(Dog::desc(), nullptr);
    Animal::rxInit();
    XoRxClass* const dog = Dog::rxInit();
    EXPECT_EQ(Dog::desc(), dog);
    EXPECT_EQ(Dog::rxInit(), dog);
    EXPECT_EQ(xorxFindClass(L"Dog"), dog);

    const std::unique_ptr<XoRxObject> made(dog->create());
    EXPECT_NE(xoCast<Animal>(made.get()), nullptr);
    EXPECT_EQ(xoCast<XoRxClass>(made.get()), nullptr);

    Animal protocolOfAnimals;
    // The extension is set on Animal, yet the Dog object finds it through its base class. It
    // points to a local object and is removed before that object goes away.
    Animal::desc()->addExtension(XoRxObject::desc(), &protocolOfAnimals);
    EXPECT_EQ(made->queryX(XoRxObject::desc()), &protocolOfAnimals);
    Animal::desc()->removeExtension(XoRxObject::desc());
    EXPECT_EQ(made->queryX(XoRxObject::desc()), nullptr);
}

// Objects of the replaced class can still exist.
TEST(RuntimeClass, OfOneLibraryIsKeptWhileAnotherLibraryReplacesIt) {
    static XoRxClass *first = nullptr, *second = nullptr;
    const auto isOfFirst = [](const void* origin) { return origin == &first; };
    const auto isOfSecond = [](const void* origin) { return origin == &second; };
    for (XoRxClass** const cached : {&first, &second})
        newXoRxClass(L"Cat", L"XoRxObject", nullptr, 0, nullptr, nullptr, {}, cached);
    EXPECT_EQ(xorxFindClass(L"Cat"), second);
    EXPECT_EQ(xorxClassesOf(isOfFirst), std::vector{first});
    xorxRetireClasses(isOfSecond);
    EXPECT_EQ(xorxFindClass(L"Cat"), first);
    xorxRetireClasses(isOfFirst);
    EXPECT_EQ(xorxFindClass(L"Cat"), nullptr);
}

TEST(RuntimeClassDeathTest, AbortsIfAnotherRecordHasTheName) {
    Animal::rxInit();
    // EXPECT_DEATH runs the block in a child process, so the clashing record does not reach the
    // registry of the other tests.
    EXPECT_DEATH(
        {
            newXoRxClass(L"Animal", L"XoRxObject");
            Animal::rxInit();
        },
        "Class mismatch");
}

}  // namespace
