import type { ReactNode } from "react";
import type { IconName } from "../icons/icons.ts";

/** One row of a menu or a select. */
export interface MenuItem {
  /** Tells it from the others of its list. */
  itemKey: string;
  label: ReactNode;
  /** Runs when the menu has given the focus back, so it may move the focus on. */
  onAction?(): void;
  /** Shows what the row would do while the pointer or the keyboard is on it. Returns what takes that away. */
  preview?(): () => void;
  /** It stays in its place, greyed. */
  isDisabled?: boolean;
  /** The keys that do the same, as they are shown. */
  shortcut?: string;
  icon?: IconName;
  /** What stands before the label in place of an icon, as a swatch. */
  startSlot?: ReactNode;
  /** What stands right after the label, as a badge. */
  midSlot?: ReactNode;
  /** A second line under the label. */
  description?: string;
  /** Makes it a switch, ticked while true. */
  isChecked?: boolean;
  /** Makes it one of several choices, of which the true one is ticked. */
  isSelected?: boolean;
  /** Makes it open a sub-menu. */
  options?: MenuSource;
  /** Makes it a link. `onAction` may still count it, and mustn't open it. */
  href?: string;
  /** Where the link opens; in a new window unless said otherwise. */
  target?: "_self" | "_blank";
  /** Makes it the place where the user is, set off in the accent's colours or its own. */
  current?: boolean | { background: string; color: string };
  /** Makes it open a panel, as a palette or a grid of sizes. `close` closes the whole menu: call it before you act. */
  panel?(close: () => void): ReactNode;
  testId?: string;
  /** Further attributes of its element. */
  attributes?: Readonly<Record<`data-${string}`, string>>;
}

/** Rows that belong together. A group without rows shows nothing. */
export interface MenuGroup {
  itemKey: string;
  items: readonly MenuItem[];
  /** A heading. */
  label?: string;
  /** What stands before the heading, as a sign. */
  startSlot?: ReactNode;
  /** Whether a line sets it off from its neighbours; true unless said otherwise. */
  showDivider?: boolean;
}

export type MenuEntries = readonly (MenuItem | MenuGroup)[];

/** A function is called only while its menu is open, and again whenever observable state that it read changes. */
export type MenuSource = MenuEntries | (() => MenuEntries);
