import type { ComponentType } from "react";
import type { Action } from "../actions/Action.ts";
import type { Feature } from "../Feature.ts";
import { t } from "./messages.ts";
import { searchBarStore } from "./SearchBarStore.ts";

type Direction = "next" | "prev";

const find: Action = {
  name: "find",
  label: t("find"),
  icon: "search",
  keys: ["Mod+KeyF"],
  worksAnywhere: true,
  run: () => searchBarStore.open(),
};

const replace: Action = {
  name: "replace",
  label: t("replace"),
  icon: "replace",
  keys: ["Mod+KeyH"],
  worksAnywhere: true,
  edits: true,
  run: () => searchBarStore.open({ hasReplace: true }),
};

const close: Action = {
  name: "closeSearch",
  keys: ["Escape"],
  isEnabled: () => searchBarStore.isOpen,
  run: () => searchBarStore.close(),
};

/** Finding and replacing. An editor brings its bar, which shows while `searchBarStore` is open, and what goes to another match. */
export function searchFeature(bar: ComponentType, go: (direction: Direction) => unknown): Feature {
  const step = (name: string, label: string, key: string, direction: Direction): Action => ({
    name,
    label,
    keys: [key],
    repeats: true,
    worksAnywhere: true,
    run() {
      if (!searchBarStore.isOpen) searchBarStore.open();
      return go(direction);
    },
  });
  return {
    actions: [
      find,
      replace,
      step("findNext", t("next"), "F3", "next"),
      step("findPrevious", t("previous"), "Shift+F3", "prev"),
      close,
    ],
    menus: { edit: [{ order: 40, entries: [find, replace] }] },
    contextMenu: [{ order: 90, entries: [find, replace] }],
    slots: { banners: [{ order: 90, component: bar }] },
  };
}
