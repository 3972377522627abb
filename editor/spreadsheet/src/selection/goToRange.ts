import { absoluteReferenceText, typedReferences } from "@zorvy/formulas";
import { limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import {
  addDefinedName,
  cellsOfReference,
  isVisibleDefinedName,
  setSheetHidden,
  sheetIndexByName,
} from "@zorvy/sheet-operations";
import { runInAction } from "@zorvy/signals";
import type { DefinedNameNode } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { selectionStore } from "./SelectionStore.ts";

/** Shows a range on its sheet, and selects it. A hidden sheet is shown for that, if the workbook can be edited. */
export function goToRange(path: RangePath): void {
  const [sheet] = path;
  if (!commandManager.model.worksheet[sheet]) return;
  if (!sheetsStore.canShow(sheet)) {
    commandManager.change({ actionName: "ShowSheet" }, (context) => setSheetHidden(context, sheet, false));
  }
  if (!sheetsStore.canShow(sheet)) return;
  runInAction(() => {
    sheetsStore.setActiveSheetByIndex(sheet);
    const range = rangeOf(path);
    const [row, column] = limitRangeToGrid(range);
    selectionStore.updateSelection(range, { activeCell: [row, column] });
    scrollStore.updateScroll([row, column]);
  });
}

/** What a text in the name box means: an address, with or without a sheet, or a defined name. */
export function findRange(text: string, sheet = sheetsStore.activeSheetIndex): RangePath | undefined {
  const { model } = commandManager;
  const [reference, ...others] = typedReferences(`=${text}`);
  if (reference && !others.length && reference.end === text.length + 1) {
    const named = reference.reference === undefined ? sheet : sheetIndexByName(model, reference.reference);
    return named === undefined ? undefined : [named, ...reference.path];
  }
  return cellsOfReference(model, sheet, { kind: "name", name: text });
}

/** Goes to what was typed into the name box. A new name becomes that of the selection. */
export function goToText(text: string): void {
  const name = text.trim();
  if (!name) return;
  const path = findRange(name);
  if (path) goToRange(path);
  else nameSelection(name);
}

/** Makes a new name that of the selection. The user is told when it can't be. Returns whether it was done. */
export function nameSelection(name: string): boolean {
  const ref = selectionReference();
  const added = commandManager.change({ actionName: "AddDefinedName" }, (context) =>
    addDefinedName(context, { name, ref }),
  );
  return added?.ok ?? false;
}

/** The defined name that stands for just what is selected. */
export function nameOfSelection(): DefinedNameNode | undefined {
  const ref = selectionReference();
  return commandManager.model.workbook.definedNames.definedName.find(
    (node) => node.v_ === ref && isVisibleDefinedName(node),
  );
}

function selectionReference(): string {
  const { activeSheetIndex, sheets } = sheetsStore;
  return absoluteReferenceText(sheets[activeSheetIndex]?.name ?? "", selectionStore.selection);
}
