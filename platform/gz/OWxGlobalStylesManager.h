/*
 * Gives access to one process-wide set of style collections; the constructor is private, so
 * GetInstance is the way in.
 */
#pragma once

#include <string>

#include "gz/OWxStylesManager.h"

// The styles that belong to no document.
class OWxGlobalStylesManager {
 public:
  static OWxGlobalStylesManager& GetInstance();
  OWxStylesManager::Collection GetGlobalStylesCollection(const std::wstring& name, int = 0, const std::wstring& = {});

 private:
  OWxGlobalStylesManager() = default;
  UloRef<OWxStylesManager> styles_;
};
