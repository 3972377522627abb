import { commandManager } from "@zorvy/document-editor/editing";
import { service } from "@zorvy/signals";
import { EventCommandManager } from "./EventCommandManager.ts";
import { SharedCommandManager } from "./SharedCommandManager.ts";

export { EventCommandManager } from "./EventCommandManager.ts";
export { EventExchange } from "./EventExchange.ts";
export { type OwnEdits, SharedCommandManager } from "./SharedCommandManager.ts";

/** Uses a document for which the server stores commands. Must be called before any service is used. */
export function keepCommandHistory(): void {
  service.override(commandManager, SharedCommandManager);
}

/** Uses a document that is one of several replicas. Must be called before any service is used. */
export function keepEventHistory(): void {
  service.override(commandManager, EventCommandManager);
}
