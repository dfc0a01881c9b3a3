#pragma once

#include <gtest/gtest.h>

#include "Main/Document/KVxPartDoc.h"
#include "qn/part/QNxPart.h"
#include "qn/units/QNxUnitUtil.h"

// Another expression for a length; the part waits for its update.
inline void Edit(KVxPartDoc* document, const wchar_t* name, const wchar_t* text) {
  const UloRef<QNxFragment> fragment = document->GetPart()->GetFragment();
  const UloRef<QNxReal> parameter(fragment->FindVariable(name));
  UloRef<QNxEquation> equation;
  ASSERT_TRUE(QNxUnitUtil::EditDistanceAndEqn(text, document->GetUnitMgr(), fragment, parameter, equation));
}
