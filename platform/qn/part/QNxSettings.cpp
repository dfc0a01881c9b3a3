/*
 * Registers the settings classes, whose own code stands in the header as templates and inline
 * getters.
 */
#include "qn/part/QNxSettings.h"

#include "qn/units/QNxUnitManager.h"

ULO_REGISTER(QNxSketchGridSettings)
ULO_REGISTER(QNxSketch3dSettings)
ULO_REGISTER(QNxModelingSettings)
ULO_REGISTER(QNxDocDisplaySettings)
ULO_REGISTER(QNxDocumentSettings)
ULO_REGISTER(QNxSTLMeshSettings)
