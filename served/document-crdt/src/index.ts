import { commandManager } from "@zorvy/document-editor/editing";
import { service } from "@zorvy/signals";
import { EventCommandManager } from "./EventCommandManager.ts";
import { SharedCommandManager } from "./SharedCommandManager.ts";

export { EventCommandManager } from "./EventCommandManager.ts";
export { EventExchange } from "./EventExchange.ts";
export { type OwnEdits, SharedCommandManager } from "./SharedCommandManager.ts";

/** Makes the page keep a document of which the server stores commands. No service may be in use yet. */
export function keepCommandHistory(): void {
  service.override(commandManager, SharedCommandManager);
}

/** Makes the page keep its document as one of several replicas. No service may be in use yet. */
export function keepEventHistory(): void {
  service.override(commandManager, EventCommandManager);
}
