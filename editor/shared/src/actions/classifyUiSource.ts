import type { UiSource } from "../app/AppStore.ts";

const NAMES: readonly [UiSource, ...others: string[]][] = [
  ["Context_menu", "contextMenu", "ContextMenu"],
  ["Toolbar", "toolbar"],
  ["Menu", "menu", "sheetMenu"],
];

/** The source that an action's place, or the segments of its counted path, stand for. */
export function classifyUiSource(segments: string | readonly string[]): UiSource {
  return NAMES.find((names) => [segments].flat().some((segment) => names.includes(segment)))?.[0] ?? "Canvas";
}
