#include "gz/GZxIFxMigration.h"

#include "hwx/HWxResultMessageParent.h"

void GZxIFxMigration::Run() {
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
