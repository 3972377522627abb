// The types of the common model are known as soon as this package is.
import "./model/nodeSchema.ts";

// Events: what is stored and sent.

export type { EditEvent } from "./events/EditEvent.ts";
export { EventIds, isEventIdBeside, isPossibleEventId } from "./events/eventIds.ts";
export { printEvent } from "./events/pretty.ts";
export { readEvent } from "./events/readEvent.ts";

// What an event does to a copy of a document.

export type { Control } from "./controls/Control.ts";
export type { Replica } from "./executor/CommandExecutor.ts";

// What a page does with events.

export { EventManager } from "./manager/EventManager.ts";

// The copy of a document that several users change.

export { DocumentTree } from "./nodes/DocumentTree.ts";
export { holderOf, type ReplicaNode } from "./nodes/ReplicaNode.ts";
