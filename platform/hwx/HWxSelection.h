#pragma once

#include "afx/CountedCObj.h"

// Something that is selected; held by SmartPtr and told apart by its class.
class HWxSelection : public CountedCObj {
  AFX_RUNTIME_CLASS(HWxSelection, CountedCObj)
};
