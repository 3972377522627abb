import type { ComponentType } from "react";
import type { Action } from "./actions/Action.ts";
import type { Entries, Entry, Submenu } from "./actions/Entry.ts";

/**
 * The contributions of a feature to an editor, declared as a plain record in the folder of the feature. The record is
 * loaded before the first page is painted, so its module must declare components through `lazyComponent` instead of
 * importing them.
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
  /** The actions are registered with their keys. */
  actions?: readonly Action<any>[];
  menus?: { readonly [Name in MenuName]?: readonly MenuGroup[] };
  toolbar?: readonly ToolbarGroup[];
  contextMenu?: readonly ContextMenuGroup[];
  slots?: { readonly [Name in SlotName]?: readonly SlotContent[] };
  /** Services that are created as soon as the document is loaded. */
  services?: readonly object[];
}

/** The menus in their order. An empty menu isn't shown. */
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

/** Something that is ordered among the contributions of other features. */
export interface Contribution {
  /**
   * Lower numbers come first; use multiples of ten. Groups with the same order are joined, others are separated by a
   * line.
   */
  order: number;
  /** Observed, so it is evaluated again when the state that it reads changes. */
  isShown?(): boolean;
}

export function isContributionShown(placed: Contribution): boolean {
  return placed.isShown?.() ?? true;
}

export interface MenuGroup extends Contribution {
  entries: Entries;
}

export interface ContextMenuGroup extends Contribution {
  entries?: Entries;
  /**
   * Finds further entries asynchronously each time the menu opens. The menu waits for them briefly, and adds late ones
   * afterwards.
   */
  findEntries?(): Promise<readonly Entry[]>;
}

/** In a narrow window, groups move into the "more" menu, the last one first. */
export interface ToolbarGroup extends Contribution {
  /** Whether the group is rarely needed. It comes after all others unless the window is very wide. */
  isRarelyNeeded?: boolean;
  /** Actions and submenus as buttons, and custom components. */
  entries: readonly (Action<any> | Submenu | ComponentType)[];
}

/**
 * - "logo": replaces the logo of the application with a menu.
 * - "besideTitle": after the name of the document.
 * - "headerRight": before the mode selector.
 * - "banners": below the toolbar, in the full width of the window.
 * - "abovePages", "besidePages": above and to the left of the scrolling area, for example rulers.
 * - "overPages": scrolls with the pages. Absolute positions are relative to their container.
 * - "statusLeft", "statusRight": the two ends of the status bar.
 * - "overPage": takes no space in the layout, for example hints that point at controls.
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

/** The component is loaded when it is first shown, and never before the first page has been painted. */
export interface SlotContent extends Contribution {
  component: ComponentType;
  /**
   * In pixels: the size that is reserved until the component is loaded, so that the pages don't move. `isShown` must
   * work without a document.
   */
  size?: { width?: number; height?: number };
  /** Whether the component is also shown before the document is loaded. */
  needsNoDocument?: boolean;
}
