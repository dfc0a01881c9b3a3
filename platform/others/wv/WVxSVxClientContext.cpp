/*
 * While no context is set, hands out one shared default object, whose answer is E_Stay.
 */
#include "others/wv/WVxSVxClientContext.h"

WVxSVxClientContext* WVxSVxClientContext::Get() {
  static WVxSVxClientContext none;
  return context_ ? context_ : &none;
}
