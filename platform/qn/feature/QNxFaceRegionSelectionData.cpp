/*
 * Registers the region selection with the Ulo persistence.
 */
#include "qn/feature/QNxFaceRegionSelectionData.h"

#include "ulo/UloStream.h"

ULO_REGISTER(QNxFaceRegionSelectionData)
