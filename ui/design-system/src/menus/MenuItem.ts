import type { ReactNode } from "react";
import type { IconName } from "../icons/icons.ts";

/** A row of a menu or select. */
export interface MenuItem {
  /** Unique within the list. */
  itemKey: string;
  label: ReactNode;
  /** Runs after the menu has returned the focus, so it may move the focus again. */
  onAction?(): void;
  /**
   * Shows a preview of the action while the pointer or the keyboard is on the row. Returns the function that removes
   * it.
   */
  preview?(): () => void;
  /** Disabled rows stay visible in grey. */
  isDisabled?: boolean;
  /** The displayed keyboard shortcut. */
  shortcut?: string;
  icon?: IconName;
  /** Content that replaces the icon, such as a colour swatch. */
  startSlot?: ReactNode;
  /** Content directly after the label, such as a badge. */
  midSlot?: ReactNode;
  /** A second line below the label. */
  description?: string;
  /** Makes the row a toggle, which is ticked if `true`. */
  isChecked?: boolean;
  /** Makes the row one of several options. The selected option is ticked. */
  isSelected?: boolean;
  /** Makes the row open a submenu. */
  options?: MenuSource;
  /** Makes the row a link. `onAction` is also called, but must not open the link. */
  href?: string;
  /** The target of the link. Default: "_blank". */
  target?: "_self" | "_blank";
  /** Marks the row as the current location, in the accent colour or with custom colours. */
  current?: boolean | { background: string; color: string };
  /**
   * Makes the row open a panel, such as a palette. `close` closes the whole menu and must be called before any action.
   */
  panel?(close: () => void): ReactNode;
  testId?: string;
  /** Additional attributes of the element. */
  attributes?: Readonly<Record<`data-${string}`, string>>;
}

/** A group of rows. An empty group is hidden. */
export interface MenuGroup {
  itemKey: string;
  items: readonly MenuItem[];
  /** A heading. */
  label?: string;
  /** Content before the heading, such as an icon. */
  startSlot?: ReactNode;
  /** Whether there is a line between this group and its neighbours. Default: `true`. */
  showDivider?: boolean;
}

export type MenuEntries = readonly (MenuItem | MenuGroup)[];

/**
 * The entries of a menu. A function is only called while the menu is open, and again when observable state that it has
 * read changes.
 */
export type MenuSource = MenuEntries | (() => MenuEntries);
