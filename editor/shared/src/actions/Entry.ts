import type { IconName, MenuItem } from "@zorvy/design-system/core";
import type { ComponentType } from "react";
import type { Action, Label, UsageDetails } from "./Action.ts";

/** An action with fixed options and its own label, such as one of several line spacings. Created by `actionChoice`. */
export interface Choice
  extends Pick<MenuItem, "icon" | "description" | "startSlot" | "midSlot" | "isSelected" | "isDisabled"> {
  /** The `data-action` attribute of its control consists of the name of the action, a dot and this key. */
  key: string;
  label: string;
  action: Action<any>;
  options: unknown;
  use?: UsageDetails;
}

/** A menu entry that opens a submenu or a panel, or a button with a menu on the toolbar. */
export interface Submenu extends Pick<Action, "isEnabled" | "edits"> {
  /** The `data-menu` attribute of its control. */
  name: string;
  label: Label;
  icon?: IconName;
  entries?: Entries;
  /**
   * A component that is shown instead of entries, such as a grid of sizes. It must call `close` before it runs an
   * action.
   */
  panel?: ComponentType<{ close(): void }>;
  /** On the toolbar, adds a separate button that runs this action. */
  mainAction?: Action<any>;
}

/** A menu entry. "-" is a separator; `false` and `undefined` are skipped. */
export type Entry = Action<any> | Choice | Submenu | "-" | false | undefined;

/** A function is only called while the menu is open, and again when the observable state that it reads changes. */
export type Entries = readonly Entry[] | (() => readonly Entry[]);

/**
 * Returns a menu entry that runs an action with the given options. The key is derived from the options, unless `look`
 * contains one.
 */
export function actionChoice<Options>(
  action: Action<Options>,
  options: NoInfer<Options>,
  look: Omit<Choice, "action" | "options" | "key"> & { key?: string },
): Choice {
  return { key: typeof options === "object" ? look.label : String(options), ...look, action, options };
}

export function resolveEntries(entries: Entries): readonly Entry[] {
  return typeof entries === "function" ? entries() : entries;
}
