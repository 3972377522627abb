/*
 * Replaces six of the editor's services by versions for shared editing. Code that imports
 * `commandManager` or one of the stores keeps doing so and gets the shared version behind the same
 * name.
 */
import { service } from "@zorvy/signals";
import {
  calculationStore,
  commandManager,
  copiedRangeStore,
  formulaBarStore,
  scrollStore,
  selectionStore,
} from "@zorvy/spreadsheet-editor/shared";
import { SharedCalculationStore } from "./following/SharedCalculationStore.ts";
import { SharedCopiedRangeStore } from "./following/SharedCopiedRangeStore.ts";
import { SharedFormulaBarStore } from "./following/SharedFormulaBarStore.ts";
import { SharedScrollStore } from "./following/SharedScrollStore.ts";
import { SharedSelectionStore } from "./following/SharedSelectionStore.ts";
import { SharedCommandManager } from "./SharedCommandManager.ts";

/** Lets a web page edit its workbook together with other users. Call it before any of these services is used. */
export function shareWorkbook(): void {
  // The manager that takes in other users' edits through `receive`. The stores below hold what has
  // to follow these edits, such as the selection.
  service.override(commandManager, SharedCommandManager);
  service.override(scrollStore, SharedScrollStore);
  service.override(selectionStore, SharedSelectionStore);
  service.override(formulaBarStore, SharedFormulaBarStore);
  service.override(copiedRangeStore, SharedCopiedRangeStore);
  service.override(calculationStore, SharedCalculationStore);
}
