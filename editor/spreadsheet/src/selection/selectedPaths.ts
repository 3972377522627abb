import type { RangePath } from "@zorvy/ranges";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { selectionStore } from "./SelectionStore.ts";

/** Returns the selected ranges with the index of their sheet. */
export function selectedPaths(): RangePath[] {
  return selectionStore.selections.map((range) => [sheetsStore.activeSheetIndex, ...range]);
}
