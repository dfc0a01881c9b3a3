/*
 * Destroys the migration packets of a root without reading them, so no old setting is carried
 * over.
 */
#include "others/xj/XJxBOM.h"

#include "ulo/Ulo.h"
#include "ulo/UloMigrationPacket.h"
#include "ulo/UloStream.h"

ULO_REGISTER(XJxBOM)

void XJxCompSettings::MigrateSettings(const UloRef<UloIDed>& root) {
  for (UloMigrationPacket* packet : UloMigrationPacket::PacketsOf(root)) Ulo::Destroy(packet);
}
