import { commandManager, merging } from "@zorvy/document-editor/editing";
import { service } from "@zorvy/signals";
import { EventCommandManager } from "./EventCommandManager.ts";
import { ReplicaMerging } from "./ReplicaMerging.ts";
import { SharedCommandManager } from "./SharedCommandManager.ts";

export { EventCommandManager } from "./EventCommandManager.ts";
export { EventExchange } from "./EventExchange.ts";
export type { LostText } from "./LostText.ts";
export type { MisplacedWords } from "./MoveConflicts.ts";
export type { Overruling } from "./RejectedChanges.ts";
export type { LeftWords } from "./RemainingWords.ts";
export type { ReplaceConflict } from "./ReplaceConflict.ts";
export { type OwnEdits, SharedCommandManager } from "./SharedCommandManager.ts";

/** Makes the page keep a document of which the server stores commands. No service may be in use yet. */
export function keepCommandHistory(): void {
  service.override(commandManager, SharedCommandManager);
  service.override(merging, ReplicaMerging);
}

/** Makes the page keep its document as one of several replicas. No service may be in use yet. */
export function keepEventHistory(): void {
  service.override(commandManager, EventCommandManager);
  service.override(merging, ReplicaMerging);
}
