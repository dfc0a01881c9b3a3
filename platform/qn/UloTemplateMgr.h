#pragma once

#include <unordered_map>

#include "hwx/HWxGUID.h"
#include "ulo/UloRef.h"

class QNxTemplate;

// The feature templates of the process by GUID. Templates make themselves known here for as long as they live.
class UloTemplateMgr {
 public:
  static UloTemplateMgr* Get(bool = false);

  UloRef<QNxTemplate> GetTemplate(const HWxGUID& guid, int = 0) const;  // null when unknown

 private:
  friend class QNxTemplate;

  UloTemplateMgr() = default;
  void MakeFixedTemplates();

  std::unordered_map<HWxGUID, UloRef<QNxTemplate>> templates_;
};

using QNxTemplateMgr = UloTemplateMgr;
