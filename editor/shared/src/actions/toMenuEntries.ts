import type { MenuEntries, MenuItem } from "@zorvy/design-system/core";
import { createElement } from "react";
import { isShown, type MenuGroup } from "../Feature.ts";
import { type Action, type ActionPlace, textOf } from "./Action.ts";
import { actionTable } from "./ActionTable.ts";
import type { Choice, Entries, Entry, Submenu } from "./Entry.ts";
import { featureBadges } from "./FeatureBadges.ts";
import { shortcutOf } from "./shortcutOf.ts";

/** Entries as the design system's menus take them, in the state that they have now. */
export function toMenuEntries(entries: Entries, place: ActionPlace): MenuEntries {
  const groups: MenuItem[][] = [[]];
  for (const entry of listOf(entries)) {
    if (entry === "-") groups.push([]);
    else if (entry) groups.at(-1)!.push(toMenuItem(entry, place));
  }
  return groups.map((items, index) => ({ itemKey: `${index}`, items }));
}

/** The entries of groups that are in order, with a line wherever that changes. */
export function joinGroups(groups: readonly MenuGroup[]): Entry[] {
  return groups
    .filter(isShown)
    .flatMap(({ order, entries }, index, shown) => [order !== shown[index - 1]?.order && "-", ...listOf(entries)]);
}

function listOf(entries: Entries): readonly Entry[] {
  return typeof entries === "function" ? entries() : entries;
}

function toMenuItem(entry: Action<any> | Choice | Submenu, place: ActionPlace): MenuItem {
  if ("run" in entry) return actionItem(entry, place);
  return "action" in entry ? choiceItem(entry, place) : submenuItem(entry, place);
}

function actionItem(action: Action<any>, place: ActionPlace): MenuItem {
  const isActive = action.isActive?.();
  return {
    itemKey: action.name,
    label: textOf(action.label),
    icon: isActive === "mixed" ? "minus" : action.icon,
    shortcut: shortcutOf(action),
    midSlot: action.badge && featureBadges.badgeOf(action.badge),
    isDisabled: !actionTable.isEnabled(action),
    isChecked: isActive === "mixed" ? false : isActive,
    attributes: { "data-action": action.name },
    preview: action.preview,
    onAction: () => actionTable.run(action, place),
  };
}

function choiceItem({ action, options, key, isDisabled, ...look }: Choice, place: ActionPlace): MenuItem {
  const name = `${action.name}.${key}`;
  return {
    ...look,
    itemKey: name,
    isDisabled: isDisabled || !actionTable.isEnabled(action),
    attributes: { "data-action": name },
    onAction: () => actionTable.run(action, place, options),
  };
}

function submenuItem(submenu: Submenu, place: ActionPlace): MenuItem {
  const { name, label, icon, entries, panel } = submenu;
  return {
    itemKey: name,
    label: textOf(label),
    icon,
    isDisabled: !actionTable.isEnabled(submenu),
    attributes: { "data-menu": name },
    options: entries && (() => toMenuEntries(entries, place)),
    panel: panel && ((close) => createElement(panel, { close })),
  };
}
