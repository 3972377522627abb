/*
 * Finds the totals that suit the selection, previews the cells they read and inserts them, and
 * offers this with other functions in the Insert menu and the toolbar. The action takes one of
 * three paths: it adds a function to the formula being edited, opens a single total for editing,
 * or writes several totals at once as one change. Preview and insertion both get their totals from
 * the same search, so the frames show what will be read.
 */
import { type Action, actionChoice, type Feature, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import { AI_FUNCTION, formulaSeparatorsOf, localFunctionName } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { boundingRange, containsCell, limitRangeToGrid, toA1Text } from "@zorvy/ranges";
import {
  findArrayFormulas,
  type InstructionContext,
  removeTotalFromList,
  setCellValues,
} from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { allFunctionsMenu, functionCategories, insertFunction, insertFunctionCall } from "../functions/functionMenu.ts";
import { sheetScene } from "../grid/SheetScene.ts";
import { isFunctionAvailable } from "../outside/isFunctionAvailable.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { findTotals, TOTAL_FUNCTIONS, type Total } from "./findTotals.ts";
import { t } from "./messages.ts";

const PREVIEW_COLOR = "#2f5fd0";

const selectedTotals = () => findTotals(commandManager.model, sheetsStore.activeSheetIndex, selectionStore.selection);

/**
 * A total can read further ranges besides its main one, so frames and arguments both have to go
 * through this list.
 */
const rangesOf = ({ range, others = [] }: Total) => [range, ...others];
/**
 * The separator depends on the destination: the local one for text in the formula bar, a comma for
 * a formula written to the model.
 */
const toArguments = (total: Total, separator: string) => rangesOf(total).map(toA1Text).join(separator);

const insertTotals: Action<string | void> = {
  name: "AutoSum",
  label: t("sum"),
  icon: "sum",
  keys: ["Alt+Equal"],
  edits: true,
  // There are no frames while a cell is being edited or without a worksheet.
  preview() {
    const { worksheet } = sheetsStore;
    const totals = worksheet && !formulaBarStore.isEditing ? selectedTotals() : [];
    return sheetScene.addFrames(() =>
      totals.flatMap((total) => rangesOf(total).map((range) => ({ range, color: PREVIEW_COLOR }))),
    );
  },
  run(chosen) {
    const name = chosen || "SUM";
    // This comes first because a function added to an open formula changes only its text, so
    // neither the array check nor the search for totals applies.
    if (formulaBarStore.isEditing && formulaBarStore.isFormula) return insertFunctionCall(name);
    const sheet = sheetsStore.activeSheetIndex;
    const { selection } = selectionStore;
    // Cells of a fixed-size array formula can't be changed one by one, so one such formula in the
    // selection refuses the whole action. Dynamic ones don't prevent it.
    if (findArrayFormulas(commandManager.model, [sheet, ...selection]).some(({ isDynamic }) => !isDynamic)) {
      commandManager.emitter.emit("refusal", "part-of-array");
      return;
    }
    const totals = selectedTotals();
    const [first] = totals;
    // A single total is opened for editing, because the user may want other cells than the suggested ones.
    if (totals.length < 2) {
      const [top, left] = limitRangeToGrid(selection);
      // An edit that is still open here isn't a formula. It has to be completed before another
      // cell is selected, and if that fails, the selection stays where it is.
      if (!formulaBarStore.completeEdit()) return;
      selectionStore.selectCell(first?.cell ?? [top, left]);
      // Without a suggestion the arguments are undefined, and the function opens empty in the
      // first cell of the selection.
      return insertFunctionCall(name, first && toArguments(first, formulaSeparatorsOf(getLocale()).argument));
    }
    const cells = totals.map(({ cell: [row, column] }) => [row, column, row, column] as const);
    // Tells grand totals from plain ones. With A3, B3 and C3 as totals, C3 reads A3:B3, which
    // contains A3, so it is a grand total, while A3 reads A1:A2 and isn't.
    const isOfTotals = ({ range }: Total) => totals.some(({ cell }) => containsCell(range, ...cell));
    const write = (context: InstructionContext, some: readonly Total[]) =>
      setCellValues(
        context,
        some.map((total) => ({
          path: [sheet, ...total.cell],
          value: { formula: `=${name}(${toArguments(total, ",")})` },
        })),
      );
    // Both rounds of writing and the changes to lists share one change, so a single undo reverts
    // them all.
    const isDone = changeCells(
      "AutoSum",
      cells.map((cell) => [sheet, ...cell]),
      (context) => {
        // Totals copy the format of the cells that they read, so grand totals are written last.
        const written = write(
          context,
          totals.filter((total) => !isOfTotals(total)),
        );
        if (!written.ok) return written;
        // Takes the cells of all totals out of the lists they would otherwise belong to, so that a
        // filter doesn't treat them as items. This also covers the grand totals, which are written
        // right after it.
        for (const { cell } of totals) removeTotalFromList(context, [sheet, ...cell]);
        return write(context, totals.filter(isOfTotals));
      },
    );
    const { activeCell } = selectionStore.current;
    // Totals may lie outside the selection, so the new selection spans both. The active cell is
    // kept.
    if (isDone) selectionStore.selectResult(boundingRange([selection, ...cells])!, activeCell);
  },
};

const functions: Submenu = {
  name: "totals",
  label: t("functions"),
  icon: "sum",
  edits: true,
  mainAction: insertTotals,
  // The entries are built on each call, so the AI function is listed only if it is available at
  // that moment, and function names follow the current locale.
  entries: () => [
    ...(isFunctionAvailable(AI_FUNCTION)
      ? [
          actionChoice(insertFunction, AI_FUNCTION, {
            label: localFunctionName(AI_FUNCTION, getLocale()),
            description: t("of_AI"),
          }),
        ]
      : []),
    ...TOTAL_FUNCTIONS.map((name) =>
      actionChoice(insertTotals, name, { label: localFunctionName(name, getLocale()), description: t(`of_${name}`) }),
    ),
    "-",
    allFunctionsMenu,
    ...functionCategories,
  ],
};

/** Inserting totals and other functions, and the statistics of the selection in the status bar. */
export const totalsFeature: Feature = {
  actions: [insertTotals, insertFunction],
  menus: { insert: [{ order: 40, entries: [functions] }] },
  toolbar: [{ order: 80, entries: [functions] }],
  slots: {
    statusLeft: [{ order: 10, component: lazyComponent(() => import("./SelectionResults.tsx"), "SelectionResults") }],
  },
};
