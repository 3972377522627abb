// Registers the node types of the common model.
import "./model/nodeSchema.ts";

// Events: stored and sent changes.

export type { EditEvent } from "./events/EditEvent.ts";
export { EventIds, isPlausibleEventId, isValidEventId } from "./events/eventIds.ts";
export { printEvent } from "./events/pretty.ts";
export { readEvent } from "./events/readEvent.ts";

// The effects of events on a replica.

export type { Control } from "./controls/Control.ts";
export type { Replica } from "./executor/CommandExecutor.ts";

// Creates and merges the events of a web page.

export { EventManager } from "./manager/EventManager.ts";

// A replica of a document that several users edit.

export { DocumentTree } from "./nodes/DocumentTree.ts";
export { holderOf, type ReplicaNode } from "./nodes/ReplicaNode.ts";
