import { commandManager } from "@zorvy/document-editor/editing";
import { service } from "@zorvy/signals";
import { EventCommandManager } from "./EventCommandManager.ts";
import { SharedCommandManager } from "./SharedCommandManager.ts";

export { EventCommandManager } from "./EventCommandManager.ts";
export { EventExchange } from "./EventExchange.ts";
export { SharedCommandManager, type UnstoredEdits } from "./SharedCommandManager.ts";

/** Uses a document for which the server stores commands. Must be called before any service is used. */
export function enableCommandHistory(): void {
  service.override(commandManager, SharedCommandManager);
}

/** Uses a document that is one of several replicas. Must be called before any service is used. */
export function enableEventHistory(): void {
  service.override(commandManager, EventCommandManager);
}
