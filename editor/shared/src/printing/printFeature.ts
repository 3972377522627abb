import type { Action } from "../actions/Action.ts";
import { desktopService } from "../desktop/DesktopService.ts";
import type { Feature } from "../Feature.ts";
import { t } from "./messages.ts";
import { printExecutor } from "./PrintExecutor.ts";

const print: Action = {
  name: "print",
  label: t("print"),
  icon: "print",
  keys: ["Mod+KeyP"],
  worksAnywhere: true,
  tallyoPath: { Menu: ["File", "Print", "Click", "Menu"], Toolbar: ["File", "Print", "Click", "Toolbar"] },
  isEnabled: () => printExecutor.printingCount === 0,
  run: () => desktopService.print(),
};

/** Puts the document on paper. */
export const printFeature: Feature = {
  actions: [print],
  menus: { file: [{ order: 30, entries: [print] }] },
  toolbar: [{ order: 0, entries: [print] }],
};
