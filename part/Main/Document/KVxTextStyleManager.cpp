/*
 * Adds text styles under ids from a persistent counter and looks up ids it does not know in the
 * scene manager.
 */
#include "Main/Document/KVxTextStyleManager.h"

#include "tq/TQxSceneTagMap.h"

ULO_REGISTER(KVxTextStyleManager)

TQxTextStyleManager::EAddResult KVxTextStyleManager::AddStyle(int32_t id, const HQxTextStyleTemplate& style) {
  // A negative id asks for a free one, and only then is an equal style refused.
  if (int32_t known; id < 0 && Exists(style, known)) return E_NotAdded;
  return TQxTextStyleManager::AddStyle(id < 0 ? GetAvailableId(true) : id, style);
}

const HQxTextStyle* KVxTextStyleManager::GetStyle(int32_t id) const {
  const HQxTextStyle* own = TQxTextStyleManager::GetStyle(id);
  return own ? own : TQxDataUtil::GetSceneManager()->GetTextStyle(id);
}

int32_t KVxTextStyleManager::GetAvailableId(bool reserve) {
  if (!reserve) return TQxTextStyleManager::GetAvailableId(false);
  // With nextId_ at 1 this returns 1 and leaves 2.
  const int32_t id = nextId_;
  nextId_ = id + 1;
  return id;
}
