import type { UiSource } from "../app/AppStore.ts";

const NAMES: readonly [UiSource, ...others: string[]][] = [
  ["Context_menu", "contextMenu", "ContextMenu"],
  ["Toolbar", "toolbar"],
  ["Menu", "menu", "sheetMenu"],
];

/** Returns the source for the place of an action, or for its path in the usage statistics. */
export function classifyUiSource(segments: string | readonly string[]): UiSource {
  return NAMES.find((names) => [segments].flat().some((segment) => names.includes(segment)))?.[0] ?? "Canvas";
}
