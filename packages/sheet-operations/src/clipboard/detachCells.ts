import { extractFormulaPaths, type FormulaReference, mapFormulaReferences } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import {
  boundingRange,
  type CellPath,
  containsRange,
  fromSqref,
  intersectRanges,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import { isPlainObject } from "@zorvy/utils";
import {
  CellKind,
  CellStore,
  type ModelPath,
  type SharedString,
  type SpreadsheetModel,
  StringList,
  type WorksheetNode,
} from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { SheetContext } from "../context/SheetContext.ts";
import { type RuleFieldPaths, ruleFields } from "../following/adjustRule.ts";
import { findMatchingPaths } from "../following/EditedField.ts";
import { linkIndexOf } from "../links/linkIndexOf.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { hexOfColor, isAutomaticColor } from "../styles/colors.ts";
import { listChoices, listSourceOf } from "../validations/listSourceAt.ts";
import {
  type Validation,
  type ValidationNode,
  validationFormulaAt,
  validationsOf,
} from "../validations/validationIndexOf.ts";
import { isFormulaVariable } from "./copiedFormula.ts";

/** Cells of a workbook that can be pasted into others. */
export interface DetachedCells {
  /** A workbook with only the sheet that `KeptCells` needs, and without references to anything else in the original. */
  readonly model: SpreadsheetModel;
  /** Whether something that belongs to the cells had to be left out. */
  readonly isIncomplete: boolean;
}

/** Other programs don't open a longer list in a data validation. */
const MAX_LIST_LENGTH = 255;

/**
 * Copies cells out of their workbook, with everything that belongs to them. The formulas of cut cells lose their
 * references to other cells.
 */
export function detachCells(
  model: SpreadsheetModel,
  paths: readonly RangePath[],
  host: Pick<SheetContext, "evaluate">,
  { isCut = false } = {},
): DetachedCells {
  const sheet = model.worksheet[paths[0]![0]]!;
  // A merged range can begin in filtered-out rows above.
  const merges = paths.flatMap((path) => mergeIndexOf(sheet).search(rangeOf(path)));
  const ranges = [...paths.map(rangeOf), ...merges.map(({ range }) => range)];
  const { cells, hasPictures } = takeCells(sheet, ranges);
  if (isCut) removeOtherCells(cells, ranges);
  const { rules, isIncomplete } = takeRules(model, paths[0]![0], ranges, host);
  const links = new Set(ranges.flatMap((range) => linkIndexOf(sheet).search(range)));
  const worksheet = {
    ...sheet,
    ...withOwnColors(model, rules),
    sheetData: cells,
    hyperlinks: { ...sheet.hyperlinks, hyperlink: sheet.hyperlinks.hyperlink.filter((_, index) => links.has(index)) },
    // Only the filters of tables are needed, because they hide rows.
    tableParts: {
      ...sheet.tableParts,
      tablePart: sheet.tableParts.tablePart.map(({ table }) => ({ table: { autoFilter: table?.autoFilter } })),
    },
    pivotTables: [],
    drawing: undefined,
  } as unknown as WorksheetNode;

  const { fonts, fills, borders, dxfs, cellXfs } = model.styleSheet;
  const styleSheet = {
    ...model.styleSheet,
    ...withOwnColors(model, { fonts, fills, borders, dxfs }),
    // Removes references to named styles.
    cellXfs: { ...cellXfs, xf: cellXfs.xf.map(({ xfId, ...format }) => format) },
  };
  const { workbookPr } = model.workbook;
  return {
    model: {
      ...model,
      workbook: { workbookPr } as SpreadsheetModel["workbook"],
      worksheet: [worksheet],
      styleSheet,
      sst: { ...model.sst, si: takeStrings(model, cells) },
      zorvyRichData: { richData: {} },
    },
    isIncomplete: hasPictures || isIncomplete,
  };
}

/**
 * Copies the cells with their resolved formulas and styles. Pictures in cells are left out, because they belong to the
 * workbook.
 */
function takeCells(sheet: WorksheetNode, ranges: readonly Range[]) {
  const { sheetData } = sheet;
  const cells = new CellStore();
  for (const range of ranges) {
    const [top, , bottom] = limitRangeToGrid(range);
    sheetData.walkRows(top, bottom, (row, { hidden }) => hidden && cells.setRowProperties(row, { hidden }));
    cells.merge(sheetData.slice(range));
  }
  cells.walkFormulas((row, col, { t, si, ref, ...own }) => {
    if (t === "shared") cells.setFormula(row, col, { ...own, v_: formulaTextAt(sheetData, row, col)! });
  });
  let hasPictures = false;
  cells.walk(WHOLE_SHEET, (row, col) => {
    if (cells.styleAt(row, col) === undefined) cells.setStyle(row, col, styleAt(sheet, row, col));
    const cell = cells.kindAt(row, col) === CellKind.Error ? cells.cell(row, col)! : {};
    if (cell.vm === undefined && cell.zorvyVm === undefined) return;
    hasPictures = true;
    cells.setCell(row, col, { s: cell.s });
  });
  return { cells, hasPictures };
}

/**
 * Removes references to cells that aren't copied, because they would refer to unrelated cells in another workbook. Such
 * formulas are pasted as their values.
 */
function removeOtherCells(cells: CellStore, ranges: readonly Range[]): void {
  const comesAlong = (reference: FormulaReference) =>
    reference.kind === "range"
      ? !reference.workbook && !reference.reference && ranges.some((range) => containsRange(range, reference.path))
      : reference.kind === "name" && isFormulaVariable(reference.name);
  cells.walkFormulas((row, col, formula) => {
    const text = mapFormulaReferences(formula.v_ ?? "", (reference) => (comesAlong(reference) ? reference : null));
    if (text !== formula.v_) cells.setFormula(row, col, { ...formula, v_: text });
  });
}

/** Returns the strings of the cells at their previous indexes. All others are empty. */
function takeStrings(model: SpreadsheetModel, cells: CellStore): StringList {
  const strings = Array<SharedString>(cells.highestString + 1).fill("");
  cells.walk(WHOLE_SHEET, (row, col) => {
    if (cells.kindAt(row, col) !== CellKind.SharedString) return;
    const index = cells.numberAt(row, col);
    strings[index] ||= withOwnColors(model, model.sst.si.at(index)!);
  });
  return StringList.of(strings);
}

/** Copies conditional formats and validations, except for those that refer to other parts of the workbook. */
function takeRules(
  model: SpreadsheetModel,
  index: number,
  ranges: readonly Range[],
  host: Pick<SheetContext, "evaluate">,
) {
  const sheet = model.worksheet[index]!;
  let isIncomplete = false;
  const take = <Rule>(rules: readonly Rule[], form: RuleFieldPaths): Rule[] =>
    rules.filter((rule) => {
      if (!meets(fromSqref(valueIn(rule, form.ranges)), ranges)) return false;
      const formulas = form.formulas.flatMap((pattern) =>
        findMatchingPaths(rule, pattern).map((path) => valueIn(rule, path)),
      );
      const canLeave = formulas.every(readsOnlyOwnSheet);
      isIncomplete ||= !canLeave;
      return canLeave;
    });
  const validations = validationsOf(sheet).filter((validation) => meets(validation.ranges, ranges));
  const written = validations.flatMap((validation) => withWrittenList(model, index, validation, host) ?? []);
  isIncomplete ||= written.length < validations.length;
  const ext = sheet.extLst.ext.flatMap(({ uri, conditionalFormattings: formats }) => {
    const conditionalFormatting = take(formats?.conditionalFormatting ?? [], ruleFields.extendedFormat);
    return conditionalFormatting.length ? { uri, conditionalFormattings: { ...formats, conditionalFormatting } } : [];
  });
  const rules = {
    conditionalFormatting: take(sheet.conditionalFormatting, ruleFields.format),
    dataValidations: { ...sheet.dataValidations, dataValidation: take(written, ruleFields.validation) },
    extLst: { ...sheet.extLst, ext },
  };
  return { rules, isIncomplete };
}

/**
 * Writes the values of a drop-down list into the validation, because their cells aren't copied. Returns `undefined` if
 * there are too many.
 */
function withWrittenList(
  model: SpreadsheetModel,
  sheet: number,
  validation: Validation,
  host: Pick<SheetContext, "evaluate">,
): ValidationNode | undefined {
  const { node } = validation;
  const [top, left] = boundingRange(validation.ranges)!;
  const corner: CellPath = [sheet, top, left];
  const source = listSourceOf(model, validation, corner, host);
  const formula = node.formula1?.v_ ?? "";
  // A relative reference gives each cell another list, so it stays a reference.
  const isSameForAll = validationFormulaAt(validation, formula, [sheet, top + 1, left + 1]) === formula;
  if (!source || "items" in source || !isSameForAll) return node;
  const texts = listChoices(model, source).map(({ text }) => text);
  const list = texts.join(",");
  const fits = list.length <= MAX_LIST_LENGTH && !texts.some((text) => text.includes(","));
  return fits ? { ...node, formula1: { v_: `"${list.replaceAll('"', '""')}"` } } : undefined;
}

function readsOnlyOwnSheet(formula: string): boolean {
  return extractFormulaPaths(formula).every(
    (reference) => reference.kind === "range" && reference.reference === undefined && reference.workbook === undefined,
  );
}

function meets(some: readonly Range[], others: readonly Range[]): boolean {
  return some.some((range) => others.some((other) => intersectRanges(range, other)));
}

function valueIn(holder: unknown, path: ModelPath): any {
  return path.reduce<any>((held, step) => held?.[step], holder);
}

/** Replaces theme and palette colours by RGB colours, because other workbooks define them differently. */
function withOwnColors<Value>(model: SpreadsheetModel, value: Value): Value {
  const palette = model.styleSheet.colors?.indexedColors?.rgbColor ?? [];
  const convert = (inner: any): unknown => {
    if (Array.isArray(inner)) return inner.map(convert);
    if (!isPlainObject(inner)) return inner;
    if ((typeof inner.theme === "number" || palette[inner.indexed as number]) && !isAutomaticColor(model, inner))
      return { rgb: `FF${hexOfColor(model, inner)}` };
    return Object.fromEntries(Object.entries(inner).map(([key, field]) => [key, convert(field)]));
  };
  return convert(value) as Value;
}
