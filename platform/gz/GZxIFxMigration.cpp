/*
 * Reads the version stored in a document's database and runs the added implementors, each with its
 * own result, so that one failure does not stop the next.
 */
#include "gz/GZxIFxMigration.h"

#include <cstring>

#include "gz/GZxSceneDoc.h"
#include "hwx/HWxResultMessageParent.h"
#include "ulo/UloDatabase.h"

HWxVersionInfo GZxIFxMigration::GetStoredVersion() const {
  HWxVersionInfo version;
  const auto& values = document_->GetUloDb()->Values();
  const auto stored = values.find(HWxVersionInfo::kStoredVersion);
  // A missing value or one of another size leaves the default version.
  if (stored != values.end() && stored->second.size() == sizeof version) {
    std::memcpy(&version, stored->second.data(), sizeof version);
  }
  return version;
}

void GZxIFxMigration::Run() {
  // Emptied first, so an implementor added meanwhile waits for the next Run.
  for (GZxIFxMigrationImplementor* implementor : std::exchange(implementors_, {})) {
    HWxResult result;
    {
      HWxResultMessageParent messages;
      implementor->Migrate(result, *this);
      messages.AbortMessages();
    }
    if (!result.IsOk()) result.PostResult();
  }
}
