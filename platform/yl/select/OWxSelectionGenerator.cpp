/*
 * Keeps one table from document type and object kind to the function that makes the selection,
 * which generators enter and leave with their own lifetime.
 */
#include "yl/select/OWxSelectionGenerator.h"

#include <map>

namespace {
std::map<std::pair<int, std::uint32_t>, OWxSelectionGenerator::Function>& Functions() {
  // Made on first use, so static generators may register in any order.
  static auto* functions = new std::map<std::pair<int, std::uint32_t>, OWxSelectionGenerator::Function>;
  return *functions;
}
}  // namespace

OWxSelectionGenerator::OWxSelectionGenerator(int documentType, std::uint32_t objectKind, Function make)
    : key_(documentType, objectKind) {
  Functions()[key_] = make;
}

OWxSelectionGenerator::~OWxSelectionGenerator() { Functions().erase(key_); }

SmartPtr<TQxSelection> OWxSelectionGenerator::Select(int documentType, const OWxPathedObject& object) {
  auto found = Functions().find({documentType, object.Kind()});
  return found == Functions().end() ? nullptr : found->second(object);
}
