/*
 * Looks up text styles by id in two separate maps, that of a document and that shared by the
 * process, and guards the document's ids against being overwritten.
 */
#include "tq/TQxTextStyleManager.h"

#include "ulo/UloStream.h"

ULO_REGISTER(TQxTextStyleManager)

namespace {
const HQxTextStyle* Find(const std::map<int32_t, HQxTextStyle>& styles, int32_t id) {
  auto found = styles.find(id);
  return found == styles.end() ? nullptr : &found->second;
}
}  // namespace

TQxTextStyleManager::EAddResult TQxTextStyleManager::AddStyle(int32_t id, const HQxTextStyleTemplate& style) {
  if (styles_->contains(id)) return E_NotAdded;
  styles_.Put(id, HQxTextStyle(style));
  return E_Added;
}

const HQxTextStyle* TQxTextStyleManager::GetStyle(int32_t id) const { return Find(styles_, id); }

// One past the highest id, so gaps stay: 1, 2 and 7 give 8.
int32_t TQxTextStyleManager::GetAvailableId(bool) { return styles_.empty() ? 1 : styles_->rbegin()->first + 1; }

// Writes id only on a match; among equal styles the lowest id wins, as the map is ordered.
bool TQxTextStyleManager::Exists(const HQxTextStyleTemplate& style, int32_t& id) const {
  for (const auto& [known, other] : styles_) {
    if (other != style) continue;
    id = known;
    return true;
  }
  return false;
}

const HQxTextStyle* TQxSceneManager::GetTextStyle(int32_t id) const { return Find(textStyles_, id); }
