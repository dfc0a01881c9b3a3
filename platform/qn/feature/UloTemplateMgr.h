#pragma once

#include <unordered_map>

#include "hwx/HWxGUID.h"
#include "ulo/UloRef.h"

class QNxTemplate;

// The feature templates of the process by GUID. Templates make themselves known here for as long as they live; the
// same one may live in several documents.
class UloTemplateMgr {
 public:
  static UloTemplateMgr* Get(bool = false);

  UloRef<QNxTemplate> GetTemplate(const HWxGUID& guid, int = 0) const;  // null when unknown

 private:
  friend class QNxTemplate;

  UloTemplateMgr() = default;
  static UloTemplateMgr& Known();  // as they are, without making the fixed ones
  void Add(const HWxGUID& guid, const UloRef<QNxTemplate>& made) { templates_.emplace(guid, made); }
  void Remove(const HWxGUID& guid, const UloRef<QNxTemplate>& made);

  std::unordered_multimap<HWxGUID, UloRef<QNxTemplate>> templates_;
};

using QNxTemplateMgr = UloTemplateMgr;
