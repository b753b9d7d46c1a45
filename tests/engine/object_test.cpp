/*
 * Checks the life of objects and components: in which order their callbacks run within a frame,
 * and what happens when one is switched off, built or destroyed in the middle. Probes append words
 * to one shared string, and each test compares that string with the sequence it expects. Reading
 * it through Told also empties it, so an expectation covers only what has happened since the last
 * reading. Tests that build before they measure clear the string first. The later tests turn to
 * the tree, its names and order, and to finding components by class.
 */
#include <string>

#include "Engine/Component.h"
#include "stage.h"

using namespace Engine;

namespace {

std::string told;  // what the probes did, in order

struct Probe : Component {
    std::string name = "?";
    void OnCreate() override { told += "create "; }
    void OnEnable() override { told += "enable "; }
    void OnStart() override { told += "start:" + name + " "; }
    void OnUpdate() override { told += "update:" + name + " "; }
    void OnLateUpdate() override { told += "late:" + name + " "; }
    void OnLaidOut() override { told += "laid:" + name + " "; }
    void OnResize() override { told += "resize:" + name + " "; }
    void OnDisable() override { told += "disable:" + name + " "; }
    void OnDestroy() override { told += "destroy:" + name + " "; }
};

// Hands out the text and leaves an empty string behind in one step, so two readings in a row never
// show the same event twice.
std::string Told() { return std::exchange(told, ""); }

using ObjectTest = Stage;

TEST_F(ObjectTest, CallbacksComeInTheOrderOfTheFrame) {
    told.clear();
    auto object = Object::Create("A", screen);
    object->Add<Probe>()->name = "a";
    // Add calls create and enable before it returns, so before the name is set. That is why these
    // two carry no name, while start waits for the frame and can show it.
    EXPECT_EQ(Told(), "create enable ");
    Frame();
    // The first layout counts as a resize, and laid comes after it. The second frame shows that
    // start and resize don't repeat without cause.
    EXPECT_EQ(Told(), "start:a update:a late:a resize:a laid:a ");
    Frame();
    EXPECT_EQ(Told(), "update:a late:a laid:a ");

    object->rect.SetWidth(50);
    object->rect.SetPosition({5, 5});
    Frame();
    // Two changes to the rectangle give a single resize, told when the frame lays out and not when
    // the setter runs.
    EXPECT_EQ(Told(), "update:a late:a resize:a laid:a ");

    object->SetActive(false);
    EXPECT_EQ(Told(), "disable:a ");
    // A width set while the object is off isn't told at once and isn't lost either: the resize
    // comes in the first frame after it is switched on again. Start doesn't come a second time.
    object->rect.SetWidth(60);
    Frame();
    EXPECT_EQ(Told(), "");
    object->SetActive(true);
    EXPECT_EQ(Told(), "enable ");
    Frame();
    EXPECT_EQ(Told(), "update:a late:a resize:a laid:a ");

    object->Destroy();
    EXPECT_EQ(Told(), "disable:a destroy:a ");
    Frame();
    EXPECT_EQ(Told(), "");
}

TEST_F(ObjectTest, HiddenParentsSilenceTheirChildren) {
    auto page = Object::Create("Page", screen);
    page->SetActive(false);
    auto child = Object::Create("Child", page);
    told.clear();
    auto probe = child->Add<Probe>();
    probe->name = "c";
    Frame();
    // Under a hidden page a new component is created but not enabled, and frames pass it by.
    // Enable follows as soon as the page is shown.
    EXPECT_EQ(Told(), "create ");
    page->SetActive(true);
    EXPECT_EQ(Told(), "enable ");
    probe->SetEnabled(false);
    Frame();
    // It was enabled and disabled again without a frame in between, so start is still owed and
    // comes once it is back.
    EXPECT_EQ(Told(), "disable:c ");
    probe->SetEnabled(true);
    Frame();
    EXPECT_EQ(Told(), "enable start:c update:c late:c resize:c laid:c ");
    page->Destroy();
    EXPECT_FALSE(child);
    EXPECT_FALSE(probe);
    EXPECT_EQ(Told(), "disable:c destroy:c ");
}

struct LateBuilder : Component {
    void OnLateUpdate() override {
        // Switches itself off first, so that it builds one object and not another in each frame.
        SetEnabled(false);
        Object::Create("Late", object())->Add<Probe>()->name = "late";
    }
};

TEST_F(ObjectTest, WhatIsMadeInALateUpdateStartsBeforeItIsDrawn) {
    screen->Add<LateBuilder>();
    told.clear();
    Frame();
    // The object misses the update and late update of the frame it was made in, but start and
    // layout still reach it before that frame ends.
    EXPECT_EQ(Told(), "create enable start:late resize:late laid:late ");
    Frame();
    EXPECT_EQ(Told(), "update:late late:late laid:late ");
}

struct SelfDestroyer : Component {
    std::string text = "a text too long to stay inside the string itself";
    int* finished = nullptr;
    void OnUpdate() override {
        // Destroy empties both references at once, although the handler is still running inside
        // the component. Its memory has to outlast the call.
        Ref<Object> self = &object();
        Ref<SelfDestroyer> me = this;
        object().Destroy();
        EXPECT_FALSE(self);
        EXPECT_FALSE(me);
        EXPECT_EQ(screen->Find("Doomed"), nullptr);
        auto late = Object::Create("Child of a dead one", object());
        late->Add<Probe>();  // does no harm and gets no frame
        // The text is long enough to live on the heap, so appending to it would touch freed memory
        // if the component had already been deleted.
        text += ", which is still there";
        ++*finished;
    }
    static inline Ref<Object> screen;
};

TEST_F(ObjectTest, AHandlerThatDestroysItsObjectFinishes) {
    int finished = 0;
    SelfDestroyer::screen = screen;
    Object::Create("Doomed", screen)->Add<SelfDestroyer>()->finished = &finished;
    Frame();
    Frame();
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(screen->ChildCount(), 0u);
}

// Clears the whole family while it is itself being cleared away.
struct Quarreller : Component {
    // Calls ClearChildren on the parent from within the parent's own ClearChildren, so the outer
    // call must cope with children that vanish under it.
    void OnDisable() override { object().Parent()->ClearChildren(); }
};
struct Companion : Component {
    Ref<Object> other;
    void OnDestroy() override { other->Destroy(); }
};

TEST_F(ObjectTest, LastCallbacksMayDestroyOthers) {
    auto family = Object::Create("Family", screen);
    Object::Create("First", family)->Add<Probe>()->name = "first";
    Object::Create("Second", family)->Add<Quarreller>();
    Object::Create("Third", family)->Add<Probe>()->name = "third";
    told.clear();
    family->ClearChildren();
    // Children go from the last to the first. Third goes, then Second's disable starts a clearing
    // of its own that takes First, and the outer one finds nothing left to repeat.
    EXPECT_EQ(Told(), "disable:third destroy:third disable:first destroy:first ");
    EXPECT_EQ(family->ChildCount(), 0u);

    auto early = Object::Create("Early", family);
    Object::Create("Middle", family)->Add<Companion>()->other = early;
    Object::Create("Late", family)->Add<Probe>()->name = "late";
    told.clear();
    family->Destroy();
    // Late goes first. Middle then destroys Early, which the outer Destroy had yet to reach.
    EXPECT_EQ(Told(), "disable:late destroy:late ") << "inside Destroy, not at the frame's end";
}

struct Thrower : Component {
    void OnUpdate() override { throw std::runtime_error("expected in this test"); }
};

TEST_F(ObjectTest, AnExceptionEndsOnlyItsCallback) {
    screen->Add<Thrower>();
    screen->Add<Probe>()->name = "next";
    told.clear();
    Frame();
    // Thrower was added first, so its exception comes before the probe's update, which must run
    // all the same.
    EXPECT_NE(Told().find("update:next"), std::string::npos);
}

TEST_F(ObjectTest, TheTreeKeepsNamesAndOrder) {
    auto a = Object::Create("A", screen), b = Object::Create("B", screen), c = Object::Create("C", screen);
    const auto order = [&] {
        std::string names;
        for (auto& child : screen->Children()) names += child->Name();
        return names;
    };
    c->MoveToFirst();
    EXPECT_EQ(order(), "CAB");
    a->MoveToLast();
    EXPECT_EQ(order(), "CBA");
    // The order is CBA, so C has index 0 and A moves to 1, which pushes B to 2.
    a->MoveTo(c->Index() + 1);  // just behind C
    EXPECT_EQ(order(), "CAB");
    a->SetActive(false);
    // An inactive child keeps its place in the count: A is off, yet B stays at 2.
    EXPECT_EQ(b->Index(), 2u);

    auto deep = Object::Create("Deep", b);
    // Find looks at direct children only, FindDeep at the levels below as well.
    EXPECT_EQ(screen->Find("Deep"), nullptr);
    EXPECT_EQ(screen->FindDeep("Deep"), deep);
    EXPECT_TRUE(deep->IsInside(*screen));
    b->SetParent(deep);  // would close a ring: refused
    EXPECT_EQ(b->Parent(), screen);
    b->SetParent(a);
    EXPECT_FALSE(deep->Active());

    // A container loses a picture and gets a new one of the same name in one step.
    auto old = Object::Create("Photo", c);
    old->Destroy();
    auto fresh = Object::Create("Photo", c);
    // The destroyed picture is out of the search at once, or the old one would be found under the
    // shared name.
    EXPECT_EQ(c->Find("Photo"), fresh);
    screen->ClearChildren();
    EXPECT_FALSE(fresh);
}

struct Base : Component {};
struct Derived : Base {};

TEST_F(ObjectTest, AWalkThatGoesOnAfterAChildHasGoneStopsTheProgram) {
    auto parent = Object::Create("Parent");
    for (auto* name : {"Card", "Toast"}) Object::Create(name, parent);
    for (auto& child : parent->Children()) {
        child->Destroy();
        // Leaving the loop right after the child has gone is allowed. Only moving the iterator on
        // afterwards stops the program.
        break;
    }
    EXPECT_EQ(parent->ChildCount(), 1u) << "it ended in time";
#ifdef DEBUG  // a shipped game doesn't look
    // The death test runs the loop in a process of its own, so this one survives and its tree
    // stays as it was.
    EXPECT_DEATH(for (auto& child : parent->Children()) child->Destroy(), "iterator");
#endif
}

TEST_F(ObjectTest, ComponentsAreFoundByTheirClassAndItsBases) {
    EXPECT_EQ(screen->Get<Base>(), nullptr);
    auto derived = screen->Add<Derived>();
    EXPECT_EQ(screen->Get<Base>(), derived);
    EXPECT_EQ(screen->Get<Probe>(), nullptr);
    auto child = Object::Create("Child", screen);
    EXPECT_EQ(child->GetInParents<Base>(), derived);
    derived->Remove();
    EXPECT_FALSE(derived);
    EXPECT_EQ(screen->Get<Base>(), nullptr);
}

}  // namespace
