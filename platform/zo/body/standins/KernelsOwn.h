#pragma once

#include <algorithm>
#include <cstddef>

// The functions in this folder stand in for some of the modeling kernel, since the dynamic linker finds them first.
// Most do a little more than the kernel's own function, which they reach with
//
//   const auto own = KernelsOwn<"_ZN9BRep_Tool3PntERK13TopoDS_Vertex", gp_Pnt(const TopoDS_Vertex&)>::Get();
//
// All of them are looked for when the program starts. One that this version of the kernel doesn't have ends it there.
namespace zox {

template <std::size_t size>
struct SymbolName {
  constexpr SymbolName(const char (&name)[size]) { std::copy_n(name, size, text); }
  char text[size];
};

void* FindInKernel(const char* symbol);

template <SymbolName symbol, class Function>
class KernelsOwn {
 public:
  static Function* Get() {
    static const auto own = reinterpret_cast<Function*>(FindInKernel(symbol.text));
    static_cast<void>(&isThere_);  // or it would not be asked for
    return own;
  }

 private:
  static inline const bool isThere_ = Get() != nullptr;
};

}  // namespace zox
