import { commandManager } from "@zorvy/document-editor/editing";
import { service } from "@zorvy/signals";
import { EventCommandManager } from "./EventCommandManager.ts";

export { EventCommandManager } from "./EventCommandManager.ts";
export { EventExchange } from "./EventExchange.ts";

/** Makes the page keep its document as one of several replicas. No service may be in use yet. */
export function keepEventHistory(): void {
  service.override(commandManager, EventCommandManager);
}
