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

/** Selects a range and scrolls to it. If its sheet is hidden, it is shown first, unless the workbook is read-only. */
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

/** Parses the text of the name box: an address, with or without a sheet, or a defined name. */
export function findRange(text: string, sheet = sheetsStore.activeSheetIndex): RangePath | undefined {
  const { model } = commandManager;
  const [reference, ...others] = typedReferences(`=${text}`);
  if (reference && !others.length && reference.end === text.length + 1) {
    const named = reference.reference === undefined ? sheet : sheetIndexByName(model, reference.reference);
    return named === undefined ? undefined : [named, ...reference.path];
  }
  return cellsOfReference(model, sheet, { kind: "name", name: text });
}

/** Selects the range that was typed into the name box. An unknown name is defined for the current selection. */
export function goToAddressOrName(text: string): void {
  const name = text.trim();
  if (!name) return;
  const path = findRange(name);
  if (path) goToRange(path);
  else nameSelection(name);
}

/** Defines a name for the selection. Returns whether that succeeded; if not, the user sees the reason. */
export function nameSelection(name: string): boolean {
  const ref = selectionReference();
  const added = commandManager.change({ actionName: "AddDefinedName" }, (context) =>
    addDefinedName(context, { name, ref }),
  );
  return added?.ok ?? false;
}

/** Returns the defined name for exactly the selection. */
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
