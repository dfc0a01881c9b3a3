/*
 * Registers the colour node and deletes it when an input goes.
 */
#include "qn/feature/QNxFFColor.h"

#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxFFColor)

void QNxFFColor::InputDeleted(const UloRef<QNxNode>&) { Ulo::Delete(this); }
