/*
 * Turns the entries that features declare into the items that the design system's menus display.
 * Entries are resolved once per conversion and split into groups at separators, and each one
 * becomes an item according to its kind. Labels, check marks and disabled states are snapshots, so
 * a change shows only after another conversion. Clicks go back through `actionTable.run`, which
 * checks the state again.
 */
import type { MenuEntries, MenuItem } from "@zorvy/design-system/core";
import { createElement } from "react";
import { type Action, type ActionPlace, labelText } from "./Action.ts";
import { actionTable } from "./ActionTable.ts";
import { type Choice, type Entries, resolveEntries, type Submenu } from "./Entry.ts";
import { featureBadges } from "./FeatureBadges.ts";
import { shortcutOf } from "./shortcutOf.ts";

/** Converts entries in their current state to the format of the design system's menus. */
export function toMenuEntries(entries: Entries, place: ActionPlace): MenuEntries {
  // Starts with one group, so that `at(-1)` always finds one. A separator at the start or end, or
  // two in a row, leaves an empty group.
  const groups: MenuItem[][] = [[]];
  for (const entry of resolveEntries(entries)) {
    if (entry === "-") groups.push([]);
    else if (entry) groups.at(-1)!.push(toMenuItem(entry, place));
  }
  return groups.map((items, index) => ({ itemKey: `${index}`, items }));
}

function toMenuItem(entry: Action<any> | Choice | Submenu, place: ActionPlace): MenuItem {
  // A choice has `action` but no `run`, and a submenu has neither, so these two checks tell the
  // kinds apart.
  if ("run" in entry) return actionItem(entry, place);
  return "action" in entry ? choiceItem(entry, place) : submenuItem(entry, place);
}

function actionItem(action: Action<any>, place: ActionPlace): MenuItem {
  // "mixed" is shown by a minus icon instead of a check mark. Without `isActive`, `isChecked`
  // stays `undefined`.
  const isActive = action.isActive?.();
  return {
    itemKey: action.name,
    label: labelText(action.label),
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

/**
 * `look` is spread first so that the computed properties win. A choice is disabled by its own flag
 * or together with its action.
 */
function choiceItem({ action, options, use, key, isDisabled, ...look }: Choice, place: ActionPlace): MenuItem {
  const name = `${action.name}.${key}`;
  return {
    ...look,
    itemKey: name,
    isDisabled: isDisabled || !actionTable.isEnabled(action),
    attributes: { "data-action": name },
    preview: action.preview,
    onAction: () => actionTable.run(action, place, options, use),
  };
}

/**
 * Nested entries are converted only when `options` is called, with the same place, so that their
 * actions are counted like those of the outer menu.
 */
function submenuItem(submenu: Submenu, place: ActionPlace): MenuItem {
  const { name, label, icon, entries, panel } = submenu;
  return {
    itemKey: name,
    label: labelText(label),
    icon,
    isDisabled: !actionTable.isEnabled(submenu),
    attributes: { "data-menu": name },
    options: entries && (() => toMenuEntries(entries, place)),
    panel: panel && ((close) => createElement(panel, { close })),
  };
}
