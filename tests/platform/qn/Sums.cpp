/*
 * Adds up the inputs of a sum and writes the total to its output, or fails above a limit.
 */
#include "Sums.h"

#include "ulo/UloStream.h"

ULO_REGISTER(Number)
ULO_REGISTER(Sum)

HWxResult Sum::Compute(QNxComputeContext*) {
  ++computed;
  int sum = 0;
  for (const UloRef<QNxNode>& term : Inputs()) sum += UloRef<Number>(term)->value;
  // 1000000 itself still passes; above it the output is left as it was.
  if (sum > kTooMuch) return HWxError(0xE0000001, "Sums", 1);
  output->value = sum;
  return {};
}
