/*
 * Registers the three style classes and looks up object defaults without adding an entry for
 * unknown keys.
 */
#include "gz/OWxObjectDefaults.h"

ULO_REGISTER(OWxLayerStyle)
ULO_REGISTER(OWxObjectDefaultsStyle)
ULO_REGISTER(OWxStylesStandard)

const OWxObjectDefaultsStyleEntry* OWxObjectDefaultsStyle::ObjectDefaultsEntry(const std::string& key) const {
  const auto found = entries_->find(key);
  return found == entries_->end() ? nullptr : &found->second;
}
