import type { ComponentType } from "react";
import type { Action } from "./actions/Action.ts";
import type { Entries, Entry, Submenu } from "./actions/Entry.ts";

/**
 * All that one feature adds to an editor, as a plain record in its own folder. It is read before the first page is
 * painted, so its module imports no component: those are named through `lazyComponent`.
 *
 *     const bold: Action = { name: "bold", label: t("bold"), icon: "bold", keys: ["Mod+KeyB"], edits: true, run };
 *
 *     export const formatting: Feature = {
 *       actions: [bold],
 *       menus: { format: [{ order: 10, entries: [bold] }] },
 *       toolbar: [{ order: 30, entries: [lazyComponent(() => import("./Font.tsx"), "Font"), bold] }],
 *     };
 */
export interface Feature {
  /** Binds their keys. */
  actions?: readonly Action<any>[];
  menus?: { readonly [Name in MenuName]?: readonly MenuGroup[] };
  toolbar?: readonly ToolbarGroup[];
  contextMenu?: readonly ContextMenuGroup[];
  slots?: { readonly [Name in SlotName]?: readonly SlotContent[] };
  /** Created as soon as the document is there. */
  services?: readonly object[];
}

/** A menu to which no feature adds anything isn't shown. */
export const MENU_NAMES = [
  "file",
  "edit",
  "view",
  "insert",
  "format",
  "data",
  "page",
  "table",
  "review",
  "help",
] as const;
export type MenuName = (typeof MENU_NAMES)[number];

/** What has a place among the things that other features add. */
export interface Placed {
  /** The lower comes first; count in tens. Groups of one order are joined, and lines stand between the others. */
  order: number;
  /** Observed. */
  isShown?(): boolean;
}

export function isShown(placed: Placed): boolean {
  return placed.isShown?.() ?? true;
}

export interface MenuGroup extends Placed {
  entries: Entries;
}

export interface ContextMenuGroup extends Placed {
  entries?: Entries;
  /** Finds entries that take time, anew at each opening. The menu waits a moment for them, and adds late ones. */
  findEntries?(): Promise<readonly Entry[]>;
}

/** When the window is too narrow, groups move into "more", the last one first. */
export interface ToolbarGroup extends Placed {
  /** It is seldom needed, and stands behind all others unless the window is very wide. */
  givesWay?: boolean;
  /** Buttons, and controls of the feature's own. */
  entries: readonly (Action<any> | Submenu | ComponentType)[];
}

/**
 * - "logo": in the place of the application's sign, as a menu that opens from it.
 * - "besideTitle": behind the document's name.
 * - "headerRight": before the choice of the mode.
 * - "banners": across the window, under the toolbar.
 * - "abovePages", "besidePages": take room above and left of what scrolls, as rulers do.
 * - "overPages": scrolls with the pages. What is positioned absolutely counts from their element's corner.
 * - "statusLeft", "statusRight": the two ends of the status bar.
 * - "overPage": takes no room, as what points at controls from outside.
 */
export type SlotName =
  | "logo"
  | "besideTitle"
  | "headerRight"
  | "banners"
  | "abovePages"
  | "besidePages"
  | "overPages"
  | "statusLeft"
  | "statusRight"
  | "overPage";

/** A component is loaded when it is first shown, and never before the first page is painted. */
export interface SlotContent extends Placed {
  component: ComponentType;
  /**
   * The room that is kept for it until then, in pixels, so that the pages don't jump. Its `isShown` needs no document.
   */
  size?: { width?: number; height?: number };
  /** It is shown before there is a document, too. */
  needsNoDocument?: boolean;
}
