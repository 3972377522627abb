import type { IconName, MenuItem } from "@zorvy/design-system/core";
import type { ComponentType } from "react";
import type { Action, Label, Use } from "./Action.ts";

/** An action with options under a label of its own, as one of several line spacings. `choice` makes one. */
export interface Choice
  extends Pick<MenuItem, "icon" | "description" | "startSlot" | "midSlot" | "isSelected" | "isDisabled"> {
  /** Its control carries the action's name, a dot and this as `data-action`. */
  key: string;
  label: string;
  action: Action<any>;
  options: unknown;
  use?: Use;
}

/** A row that opens further rows or a panel; on the toolbar a button that does. */
export interface Submenu extends Pick<Action, "isEnabled" | "edits"> {
  /** Its control carries it as `data-menu`. */
  name: string;
  label: Label;
  icon?: IconName;
  entries?: Entries;
  /** In place of entries, as a grid of sizes. It calls `close` before it acts. */
  panel?: ComponentType<{ close(): void }>;
  /** On the toolbar, makes it a button for this action with an arrow beside it. */
  mainAction?: Action<any>;
}

/** What stands in a menu. "-" is a line, and what is false or missing is left out. */
export type Entry = Action<any> | Choice | Submenu | "-" | false | undefined;

/** A function is called only while its menu is open, and again whenever observable state that it read changes. */
export type Entries = readonly Entry[] | (() => readonly Entry[]);

/** An entry that runs an action with these options. Its key is the options' text, unless it names one. */
export function choice<Options>(
  action: Action<Options>,
  options: NoInfer<Options>,
  look: Omit<Choice, "action" | "options" | "key"> & { key?: string },
): Choice {
  return { key: typeof options === "object" ? look.label : String(options), ...look, action, options };
}

export function entriesOf(entries: Entries): readonly Entry[] {
  return typeof entries === "function" ? entries() : entries;
}
