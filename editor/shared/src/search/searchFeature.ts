import { createMessages } from "@zorvy/i18n";
import type { ComponentType } from "react";
import type { Action } from "../actions/Action.ts";
import type { Feature } from "../Feature.ts";
import { openHoldingInput } from "../frame/openDialog.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";
import { searchBarStore } from "./SearchBarStore.ts";

const { t } = createMessages({
  find: { ru: "Найти…", en: "Find…", tr: "Bul…", kk: "Табу…" },
  replace: { ru: "Заменить…", en: "Replace…", tr: "Değiştir…", kk: "Ауыстыру…" },
  next: { ru: "Найти далее", en: "Find next", tr: "Sonrakini bul", kk: "Келесісін табу" },
  previous: { ru: "Найти предыдущее", en: "Find previous", tr: "Öncekini bul", kk: "Алдыңғысын табу" },
});

type Direction = "next" | "prev";

/**
 * The implementation of the search in an editor: its bar, which is shown while `searchBarStore` is open, and the
 * function that moves to another match.
 */
interface Search {
  readonly SearchBar: ComponentType;
  goToMatch(direction: Direction): void;
}

const close: Action = {
  name: "closeSearch",
  keys: ["Escape"],
  isEnabled: () => searchBarStore.isOpen,
  run: () => searchBarStore.close(),
};

/** Searching and replacing. */
export function searchFeature(load: () => Promise<Search>): Feature {
  let search: Search | undefined;
  const bar = lazyComponent(async () => (search = await load()), "SearchBar");
  const open = (options?: { hasReplace: boolean }) => openHoldingInput(bar, () => searchBarStore.open(options));
  const find: Action = {
    name: "find",
    label: t("find"),
    icon: "search",
    keys: ["Mod+KeyF"],
    worksAnywhere: true,
    run: () => open(),
  };
  const replace: Action = {
    name: "replace",
    label: t("replace"),
    icon: "replace",
    keys: ["Mod+KeyH"],
    worksAnywhere: true,
    edits: true,
    run: () => open({ hasReplace: true }),
  };
  const step = (name: string, label: string, key: string, direction: Direction): Action => ({
    name,
    label,
    keys: [key],
    repeats: true,
    worksAnywhere: true,
    async run() {
      // When the bar opens, it searches for the selected text once it is rendered.
      if (!searchBarStore.isOpen) await open();
      // Even importing a loaded module is asynchronous, and the next key could arrive before.
      const { goToMatch } = await (search ?? load());
      goToMatch(direction);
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
