/*
 * Registers the value states with the persistence system, including one class for each entry of
 * the included list.
 */
#include "qn/units/QNxValueState.h"

#include "qn/units/QNxEnum.h"
#include "qn/units/QNxNumber.h"

ULO_REGISTER(QNxBool)
ULO_REGISTER(QNxRotateDirection)
ULO_REGISTER(QNxInt)
ULO_REGISTER(QNxNumber)
ULO_REGISTER(QNxGUID)
ULO_REGISTER(QNxString)
ULO_REGISTER(QNxEnum)

#define ENUM(Class, ...) ULO_REGISTER(Class)
#include "qn/units/QNxEnumKinds.def"
#undef ENUM
