#pragma once

#include <cstdint>
#include <map>

#include "tq/HQxValues.h"
#include "ulo/UloIDed.h"

// The text styles of a document by id.
class TQxTextStyleManager : public UloIDed {
  ULO_PERSISTENT(TQxTextStyleManager, UloIDed, 0)

 public:
  enum EAddResult { E_NotAdded = 0, E_Added = 1 };

  TQxTextStyleManager() = default;

  // An id in use keeps its style.
  virtual EAddResult AddStyle(int32_t id, const HQxTextStyleTemplate& style);
  virtual const HQxTextStyle* GetStyle(int32_t id) const;  // null for none
  virtual int32_t GetAvailableId(bool reserve);
  // Finds the first equal style.
  bool Exists(const HQxTextStyleTemplate& style, int32_t& id) const;

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(styles_);
  }

 private:
  UloField<std::map<int32_t, HQxTextStyle>> styles_;
};

// Owner of what all scenes of the process share.
class TQxSceneManager {
 public:
  const HQxTextStyle* GetTextStyle(int32_t id) const;
  void SetTextStyle(int32_t id, const HQxTextStyleTemplate& style) { textStyles_[id] = HQxTextStyle(style); }

 private:
  std::map<int32_t, HQxTextStyle> textStyles_;
};
