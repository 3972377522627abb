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
import { pathsIn } from "../following/EditedField.ts";
import { type RuleForm, ruleForms } from "../following/followRule.ts";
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
import { isVariable } from "./copiedFormula.ts";

/** Some cells of a workbook, ready for others. */
export interface DetachedCells {
  /** Has just the sheet that `KeptCells` needs, and names nothing by what only its own workbook has. */
  readonly model: SpreadsheetModel;
  /** Something that lies on the cells can't leave its workbook. */
  readonly isIncomplete: boolean;
}

/** Other programs open no longer list that is written into a validation. */
const LONGEST_LIST = 255;

/**
 * Takes a copy of cells out of their workbook, with all that lies on them. The formulas of a cut lose the cells that
 * stay behind.
 */
export function detachCells(
  model: SpreadsheetModel,
  paths: readonly RangePath[],
  host: Pick<SheetContext, "evaluate">,
  { isCut = false } = {},
): DetachedCells {
  const sheet = model.worksheet[paths[0]![0]]!;
  // A merged range may begin in rows above that a filter hides.
  const merges = paths.flatMap((path) => mergeIndexOf(sheet).search(rangeOf(path)));
  const ranges = [...paths.map(rangeOf), ...merges.map(({ range }) => range)];
  const { cells, hasPictures } = takeCells(sheet, ranges);
  if (isCut) loseOtherCells(cells, ranges);
  const { rules, isIncomplete } = takeRules(model, paths[0]![0], ranges, host);
  const links = new Set(ranges.flatMap((range) => linkIndexOf(sheet).search(range)));
  const worksheet = {
    ...sheet,
    ...withOwnColors(model, rules),
    sheetData: cells,
    hyperlinks: { ...sheet.hyperlinks, hyperlink: sheet.hyperlinks.hyperlink.filter((_, index) => links.has(index)) },
    // Only their filters count, which hide rows.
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
    // The named styles stay behind.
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

/** Each has its own formula and its own style. Pictures in cells belong to the workbook. */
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

/** Elsewhere a formula would read what happens to lie there. Without its cells it is pasted as its value. */
function loseOtherCells(cells: CellStore, ranges: readonly Range[]): void {
  const comesAlong = (reference: FormulaReference) =>
    reference.kind === "range"
      ? !reference.workbook && !reference.reference && ranges.some((range) => containsRange(range, reference.path))
      : reference.kind === "name" && isVariable(reference.name);
  cells.walkFormulas((row, col, formula) => {
    const text = mapFormulaReferences(formula.v_ ?? "", (reference) => (comesAlong(reference) ? reference : null));
    if (text !== formula.v_) cells.setFormula(row, col, { ...formula, v_: text });
  });
}

/** The texts that the cells have, under their old numbers. */
function takeStrings(model: SpreadsheetModel, cells: CellStore): StringList {
  const strings = Array<SharedString>(cells.highestString + 1).fill("");
  cells.walk(WHOLE_SHEET, (row, col) => {
    if (cells.kindAt(row, col) !== CellKind.SharedString) return;
    const index = cells.numberAt(row, col);
    strings[index] ||= withOwnColors(model, model.sst.si.at(index)!);
  });
  return StringList.of(strings);
}

/** The conditional formats and validations, but for those that read what only their own workbook has. */
function takeRules(
  model: SpreadsheetModel,
  index: number,
  ranges: readonly Range[],
  host: Pick<SheetContext, "evaluate">,
) {
  const sheet = model.worksheet[index]!;
  let isIncomplete = false;
  const take = <Rule>(rules: readonly Rule[], form: RuleForm): Rule[] =>
    rules.filter((rule) => {
      if (!meets(fromSqref(valueIn(rule, form.ranges)), ranges)) return false;
      const formulas = form.formulas.flatMap((pattern) => pathsIn(rule, pattern).map((path) => valueIn(rule, path)));
      const canLeave = formulas.every(readsOnlyOwnSheet);
      isIncomplete ||= !canLeave;
      return canLeave;
    });
  const validations = validationsOf(sheet).filter((validation) => meets(validation.ranges, ranges));
  const written = validations.flatMap((validation) => withWrittenList(model, index, validation, host) ?? []);
  isIncomplete ||= written.length < validations.length;
  const ext = sheet.extLst.ext.flatMap(({ uri, conditionalFormattings: formats }) => {
    const conditionalFormatting = take(formats?.conditionalFormatting ?? [], ruleForms.extendedFormat);
    return conditionalFormatting.length ? { uri, conditionalFormattings: { ...formats, conditionalFormatting } } : [];
  });
  const rules = {
    conditionalFormatting: take(sheet.conditionalFormatting, ruleForms.format),
    dataValidations: { ...sheet.dataValidations, dataValidation: take(written, ruleForms.validation) },
    extLst: { ...sheet.extLst, ext },
  };
  return { rules, isIncomplete };
}

/** Elsewhere the cells with its values aren't there, so the list has them itself, if they are few enough. */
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
  // One that reads other cells for each of its own has no list that would do for all.
  const isSameForAll = validationFormulaAt(validation, formula, [sheet, top + 1, left + 1]) === formula;
  if (!source || "items" in source || !isSameForAll) return node;
  const texts = listChoices(model, source).map(({ text }) => text);
  const list = texts.join(",");
  const fits = list.length <= LONGEST_LIST && !texts.some((text) => text.includes(","));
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

/** Colours of the theme and of an own palette become what they look like, since other workbooks have others. */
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
