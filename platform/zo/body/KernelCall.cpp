#include "zo/body/KernelCall.h"

// Under the sanitizers a signal must reach their report.
#ifndef __SANITIZE_ADDRESS__
#define OCC_CONVERT_SIGNALS
#endif

#include <OSD.hxx>
#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>
#include <csignal>
#include <exception>

#include "hwx/HWxResultMessageParent.h"
#include "zo/body/Patience.h"

namespace zox {
namespace {

constexpr HWxSource Fail{"zo\\KernelCall"};

std::wstring Widen(const char* text) {
  return text ? std::wstring(text, text + std::char_traits<char>::length(text)) : L"";
}

#ifdef OCC_CONVERT_SIGNALS
constexpr int kFaults[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL};

thread_local int callsInside = 0;
struct sigaction kernelActions[NSIG];

// Handles a fault as the kernel would, which jumps back to the innermost call. A fault anywhere else ends the process
// as it would without.
void OnFault(int signal, siginfo_t* info, void* context) {
  if (callsInside > 0) {
    kernelActions[signal].sa_sigaction(signal, info, context);
  } else {
    std::signal(signal, SIG_DFL);
    std::raise(signal);
  }
}

// Takes the signals of faults and lets the kernel handle them. It also takes those by which a process is asked to end:
// these go back to their owner.
bool TakeSignals() {
  constexpr int theirs[] = {SIGHUP, SIGINT, SIGQUIT};
  struct sigaction before[std::size(theirs)];
  for (std::size_t i = 0; i < std::size(theirs); ++i) sigaction(theirs[i], nullptr, &before[i]);
  OSD::SetSignal(false);
  for (std::size_t i = 0; i < std::size(theirs); ++i) sigaction(theirs[i], &before[i], nullptr);
  for (const int fault : kFaults) {
    sigaction(fault, nullptr, &kernelActions[fault]);
    struct sigaction ours = kernelActions[fault];
    ours.sa_flags |= SA_SIGINFO;
    ours.sa_sigaction = OnFault;
    sigaction(fault, &ours, nullptr);
  }
  return true;
}

struct Inside {
  Inside() { ++callsInside; }
  ~Inside() { --callsInside; }
};
#else
constexpr bool TakeSignals() { return false; }
struct [[maybe_unused]] Inside {};
#endif

HWxResult Call(const std::function<HWxResult()>& work, Patience::EShare share) {
  [[maybe_unused]] static const bool taken = TakeSignals();
  [[maybe_unused]] const Inside inside;
  const Patience patience(share);
  try {
    OCC_CATCH_SIGNALS
    const HWxResult done = work();
    return patience.IsGone() ? Fail(E_TooIntricate, 46) : done;
  } catch (const Patience::Gone&) {
    return Fail(E_TooIntricate, 48);
  } catch (const Standard_Failure& failure) {
    return Fail(E_KernelFailed, 45, Widen(failure.DynamicType()->Name()) + L" " + Widen(failure.GetMessageString()));
  } catch (const std::exception& failure) {
    return Fail(E_KernelFailed, 47, Widen(failure.what()));
  }
}

}  // namespace

HWxResult KernelCall(const std::function<HWxResult()>& work) { return Call(work, Patience::EShare::All); }

bool Attempt(const std::function<HWxResult()>& work) {
  HWxResultMessageParent scope;
  const bool done = Call(work, Patience::EShare::Half).IsOk();
  scope.AbortMessages();
  return done;
}

}  // namespace zox
