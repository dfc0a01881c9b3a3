/*
 * Tests the runtime class records of CObject and the reference counting of SmartPtr on a small
 * family of classes. The constructor and destructor of Request keep the count of living objects.
 */
#include "afx/CObject.h"

#include <gtest/gtest.h>

#include "afx/CountedCObj.h"

namespace {

int alive = 0;

class Request : public CountedCObj {
  AFX_RUNTIME_CLASS(Request, CountedCObj)

 public:
  ~Request() override { --alive; }

 protected:
  Request() { ++alive; }
};

class Abstract : public Request {
  AFX_RUNTIME_CLASS(Abstract, Request)

 public:
  virtual void Run() = 0;
};

// A class whose record leaves out its C++ base
class Edit : public Abstract {
  AFX_RUNTIME_CLASS(Edit, Request)

 public:
  void Run() override {}
};

TEST(CObject, RecordsChainByTheirOwnBase) {
  const SmartPtr<CountedCObj> edit(static_cast<CountedCObj*>(Edit::GetThisClass()->CreateObject()));
  ASSERT_TRUE(edit);
  EXPECT_STREQ(edit->GetRuntimeClass()->name, "Edit");
  EXPECT_EQ(edit->GetRuntimeClass()->size, sizeof(Edit));
  EXPECT_TRUE(edit->IsKindOf(Request::GetThisClass()));
  EXPECT_TRUE(edit->IsKindOf(CObject::GetThisClass()));
  // The chain goes from Edit straight to Request, so Abstract is not found although Edit derives
  // from it in C++.
  EXPECT_FALSE(edit->IsKindOf(Abstract::GetThisClass()));
  EXPECT_EQ(Abstract::CreateObject(), nullptr);
}

TEST(SmartPtr, TheLastHolderDeletes) {
  ASSERT_EQ(alive, 0);
  SmartPtr<Request> first(static_cast<Request*>(Request::CreateObject()));
  EXPECT_EQ(first->RefCount(), 1);
  {
    const SmartPtr<CountedCObj> base = first;
    EXPECT_EQ(SmartPtr<Request>(base), first);
    EXPECT_FALSE(SmartPtr<Edit>(base));
    // The temporary of two lines above has given up its reference, which leaves `first` and
    // `base`.
    EXPECT_EQ(first->RefCount(), 2);
    // `base` still holds the object until the end of the block.
    first = nullptr;
    EXPECT_EQ(alive, 1);
  }
  EXPECT_EQ(alive, 0);
}

}  // namespace
