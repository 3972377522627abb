// Events: what is stored and sent.

export { type EditEvent, type Op, OpKind } from "./events/EditEvent.ts";
export { compareOpIds, EventIds, eventIdOf, internalOpId, isPossibleEventId, opIdOf } from "./events/eventIds.ts";
export { readEvent } from "./events/readEvent.ts";

// What an event does to a copy of a document.

export type { Control } from "./controls/Control.ts";
export { ApplyError, type ApplyErrorName } from "./executor/ApplyError.ts";
export { CommandExecutor, type Replica } from "./executor/CommandExecutor.ts";

// What a page does with events.

export { EventManager, type EventManagerOptions } from "./manager/EventManager.ts";

// The copy of a document that several users change.

export type { CutProperties } from "./nodes/CutChange.ts";
export {
  DocumentTree,
  type DocumentTreeOptions,
  type KeptCursor,
  type PropertyChange,
} from "./nodes/DocumentTree.ts";
export type { NewNode, StoredProperties } from "./nodes/NodeStore.ts";
export type { ReplicaNode } from "./nodes/ReplicaNode.ts";
export type { NodeMeta, StoredModel } from "./registry/NodeRegistry.ts";
