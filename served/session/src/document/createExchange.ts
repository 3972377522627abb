import { EventCommandManager, EventExchange } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { CommandExchange } from "./CommandExchange.ts";

/**
 * What exchanges the document's edits in the way in which this page keeps them. `onChange` is told whenever there is
 * more to send.
 */
export function createExchange(onChange: () => void): EventExchange | CommandExchange {
  const manager = commandManager.as(EventCommandManager);
  return manager.isEGWalkerCommandManager ? new EventExchange(manager, onChange) : new CommandExchange(onChange);
}
