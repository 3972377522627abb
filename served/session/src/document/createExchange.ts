import { EventCommandManager, EventExchange } from "@zorvy/document-crdt";
import { commandManager } from "@zorvy/document-editor/editing";
import { CommandExchange } from "./CommandExchange.ts";

/**
 * Creates the exchange for the kind of history that this web page keeps. `onChange` is called whenever there are more
 * edits to send.
 */
export function createExchange(onChange: () => void): EventExchange | CommandExchange {
  const manager = commandManager.as(EventCommandManager);
  return manager.isEGWalkerCommandManager ? new EventExchange(manager, onChange) : new CommandExchange(onChange);
}
