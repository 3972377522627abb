import { type Action, choice, type Feature, lazyComponent, type Submenu } from "@zorvy/editor-shared";
import { localFunctionName } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { boundingRange, toA1Text } from "@zorvy/ranges";
import { setCellValues } from "@zorvy/sheet-operations";
import { changeCells } from "../editing/changeCells.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { findTotals } from "./findTotals.ts";
import { functionCategories, insertFunction } from "./functionMenu.ts";
import { t } from "./messages.ts";

const FUNCTIONS = ["SUM", "AVERAGE", "COUNT", "MAX", "MIN"] as const;

const insertTotals: Action<string | void> = {
  name: "AutoSum",
  label: t("sum"),
  icon: "sum",
  keys: ["Alt+Equal"],
  edits: true,
  run(name = "SUM") {
    const sheet = sheetsStore.activeSheetIndex;
    const { selection } = selectionStore;
    const totals = findTotals(sheetsStore.worksheet!.sheetData, selection);
    if (!totals.length) return;
    const cells = totals.map(({ cell: [row, column] }) => [row, column, row, column] as const);
    const isDone = changeCells(
      "AutoSum",
      cells.map((cell) => [sheet, ...cell]),
      (context) =>
        setCellValues(
          context,
          totals.map(({ cell, range }) => ({
            path: [sheet, ...cell],
            value: { formula: `=${name}(${toA1Text(range)})` },
          })),
        ),
    );
    if (isDone && cells.length > 1) selectionStore.updateSelection(boundingRange([selection, ...cells])!);
    else if (isDone) selectionStore.selectCell(totals[0]!.cell);
  },
};

const functions: Submenu = {
  name: "totals",
  label: t("functions"),
  icon: "sum",
  edits: true,
  mainAction: insertTotals,
  entries: () => [
    ...FUNCTIONS.map((name) =>
      choice(insertTotals, name, { label: localFunctionName(name, getLocale()), description: t(`of_${name}`) }),
    ),
    "-",
    ...functionCategories,
  ],
};

/** Totals and other functions as formulas, and at the foot of the window those of what is selected. */
export const totalsFeature: Feature = {
  actions: [insertTotals, insertFunction],
  menus: { insert: [{ order: 40, entries: [functions] }] },
  toolbar: [{ order: 80, entries: [functions] }],
  slots: {
    statusLeft: [{ order: 10, component: lazyComponent(() => import("./SelectionResults.tsx"), "SelectionResults") }],
  },
};
