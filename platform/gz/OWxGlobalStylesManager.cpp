/*
 * Serves style collections from one shared manager, whose styles are made on first request.
 */
#include "gz/OWxGlobalStylesManager.h"

#include "gz/GZxStylesCollection.h"
#include "ulo/Ulo.h"

OWxGlobalStylesManager& OWxGlobalStylesManager::GetInstance() {
  // Never deleted, so styles_ isn't released during static destruction.
  static auto* manager = new OWxGlobalStylesManager;
  return *manager;
}

OWxStylesManager::Collection OWxGlobalStylesManager::GetGlobalStylesCollection(const std::wstring& name, int,
                                                                               const std::wstring&) {
  if (!styles_) styles_ = Ulo::New<OWxStylesManager>(Ulo::TransientSegment());
  return styles_->GetStylesCollection(name);
}
