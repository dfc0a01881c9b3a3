/*
 * Registers the attribute classes and adds created nodes to a set it only points to.
 */
#include "qn/compute/QNxComputeContext.h"

#include "qn/node/QNxNode.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxComputeContextAttribute)
ULO_REGISTER(QNxRegisterTranscriptNodesCcAttribute)

void QNxRegisterTranscriptNodesCcAttribute::NodesCreated(const QNxNodes& nodes) { nodes_->Add(nodes); }
