/*
 * Connects the search to the editor's shortcuts, menus and banner area. Opening and closing go
 * through `searchBarStore` alone, while the results store and the bar's component are loaded by
 * dynamic imports when they are needed. The type import of `Direction` is erased, so it doesn't
 * load the store early.
 */
import { type Action, type Feature, lazyComponent } from "@zorvy/editor-shared";
import { t } from "./messages.ts";
import { searchBarStore } from "./SearchBarStore.ts";
import type { Direction } from "./SearchStore.ts";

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

function step(name: string, label: string, key: string, direction: Direction): Action {
  async function run(): Promise<void> {
    const { searchStore } = await import("./SearchStore.ts");
    // Comes before `go`, which moves through results that the store keeps only while its bar is
    // open.
    if (!searchBarStore.isOpen) searchBarStore.open();
    searchStore.go(direction);
  }
  return { name, label, keys: [key], repeats: true, worksAnywhere: true, run };
}

const close: Action = {
  name: "closeSearch",
  keys: ["Escape"],
  // Keeps Escape from triggering this action when there is no bar to close.
  isEnabled: () => searchBarStore.isOpen,
  run: () => searchBarStore.close(),
};

/** Finding and replacing text. */
export const searchFeature: Feature = {
  actions: [
    find,
    replace,
    step("findNext", t("next"), "F3", "next"),
    step("findPrevious", t("previous"), "Shift+F3", "prev"),
    close,
  ],
  menus: { edit: [{ order: 40, entries: [find, replace] }] },
  contextMenu: [{ order: 90, entries: [find, replace] }],
  slots: { banners: [{ order: 90, component: lazyComponent(() => import("./SearchBar.tsx"), "SearchBar") }] },
};
