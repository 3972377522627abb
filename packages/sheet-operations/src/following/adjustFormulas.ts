import {
  type FormulaReference,
  isSameName,
  LOST_REFERENCE,
  mapFormulaReferences,
  replaceReferenceRange,
} from "@zorvy/formulas";
import { fromA1Text, type Range, toA1Text } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { type DefinedNameNode, type ModelPath, memoizeByObject, type PartNode } from "@zorvy/workbook";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";
import type { EditedField } from "./EditedField.ts";
import { adjustFormulaText, type ReferenceChange } from "./ReferenceChange.ts";

/** Updates a field that contains a formula without its "=". */
export function adjustFormula(edited: EditedField<string>, change: ReferenceChange): void {
  edited.set(adjustFormulaText(change, edited.value, [edited.sheet]));
}

/**
 * Updates a defined name. Its relative rows and columns are relative to the cell that uses it, so they don't change
 * when cells move.
 */
export function adjustDefinedName(edited: EditedField<DefinedNameNode>, change: ReferenceChange): void {
  const { v_: formula, localSheetId = -1 } = edited.value;
  const follow = (old: FormulaReference) => {
    if (!change.cells || old.kind !== "range") return change.reference(old, [localSheetId]);
    const isRelative = (index: number) => old.path[index]! >= 0 && !old.absMap[index];
    const next = change.reference(old, [localSheetId]);
    if (![0, 1, 2, 3].some(isRelative)) return next;
    if (!change.cells.shift) return old;
    const along = change.cells.shift.md === "Y" ? 0 : 1;
    if (next?.kind !== "range") return isRelative(along) || isRelative(along + 2) ? old : next;
    return replaceReferenceRange(
      next,
      next.path.map((line, index) => (isRelative(index) ? old.path[index] : line)) as unknown as Range,
    );
  };
  const next = mapFormulaReferences(formula, follow);
  const isOfTitles = isSameName(edited.value.name, "_xlnm.Print_Titles") && next.includes(LOST_REFERENCE);
  // Removes deleted rows or columns from the print titles. Commas in quoted sheet names aren't separators.
  const kept = isOfTitles
    ? next.match(/(?:'(?:[^']|'')*'|[^',])+/g)!.filter((titles) => !titles.includes(LOST_REFERENCE))
    : [next];
  if (kept.length) edited.at("v_").set(kept.join());
  else edited.remove();
}

/** Updates a link if it refers to cells of this workbook. */
export function adjustLink(edited: EditedField<PartNode<"s:CT_Hyperlink">>, change: ReferenceChange): void {
  const { location, target, id } = edited.value;
  if (location && !target && !id) adjustFormula(edited.at("location"), change);
}

/** Updates the formulas of a control that is a raw XML element or in a group. */
export function adjustElement(edited: EditedField, change: ReferenceChange): void {
  if (/^Fmla/.test(edited.value.__tag)) adjustFormula(edited.at("content"), change);
  else for (const inner of edited.each("children.*")) adjustElement(inner, change);
}

/**
 * Updates the source range of a pivot table or consolidation. If the cells are deleted, it keeps the reference and its
 * data. It is set as a whole, because its range depends on its sheet.
 */
export function adjustPivotCacheSource(
  edited: EditedField<PartNode<"s:CT_WorksheetSource">>,
  change: ReferenceChange,
): void {
  let source = edited.value;
  const { sheet, ref = "", id, name } = source;
  const named = name && !id && change.reference({ kind: "name", reference: sheet, name }, [edited.sheet]);
  if (named && named.kind === "name") source = { ...source, name: named.name };
  const next =
    id || (sheet === undefined && edited.sheet < 0) ? null : change.reference(referenceTo(sheet, ref), [edited.sheet]);
  if (next && next.reference !== sheet) source = { ...source, sheet: next.reference };
  if (next?.kind === "range" && !isEqual(next.path, fromA1Text(ref))) source = { ...source, ref: toA1Text(next.path) };
  edited.set(source);
}

/** Updates all references of the charts and shapes in a drawing, at any depth. */
export function adjustDrawing(edited: EditedField<object>, change: ReferenceChange): void {
  for (const path of formulasOfDrawing(edited.value)) {
    if (path.at(-1) === "pivotSource") adjustChartPivotSource(edited.at(...path), change);
    else adjustFormula(edited.at(...path), change);
  }
}

/**
 * Updates the source of a pivot chart, which is written as "[file]sheet!table" without quotes. If its pivot table is
 * deleted, it becomes an ordinary chart.
 */
function adjustChartPivotSource(edited: EditedField<PartNode<"c:CT_PivotSource">>, change: ReferenceChange): void {
  const [, file = "", sheet, table] = /^(\[[^\]]*\])?(.+)!([^!]*)$/.exec(edited.value.name?.v_ ?? "") ?? [];
  if (!sheet) return;
  const { model } = edited.context;
  const pivotTables = model.worksheet[sheetIndexByName(model, sheet) ?? -1]?.pivotTables;
  const location = pivotTables?.find(({ name }) => isSameName(name, table))?.location;
  const next = change.reference(referenceTo(sheet, location?.ref), [edited.sheet]);
  if (next) edited.at("name", "v_").set(`${file}${next.reference}!${table}`);
  else edited.set(undefined);
}

/** Without `ref`, the reference only contains the sheet. */
function referenceTo(sheet: string | undefined, ref = ""): FormulaReference {
  const path = fromA1Text(ref);
  return path
    ? { kind: "range", reference: sheet, path, absMap: ["$", "$", "$", "$"] }
    : { kind: "lost", reference: sheet };
}

const formulasOfDrawing = memoizeByObject((drawing: object): ModelPath[] => {
  const paths: ModelPath[] = [];
  const search = (node: any, path: ModelPath) => {
    // The ranges of data labels and of hidden series are in extensions, which are raw XML elements.
    if (/^(f|sqref)$/.test(node.__tag) && typeof node.content === "string") paths.push([...path, "content"]);
    for (const name of Array.isArray(node) ? node.keys() : Object.keys(node)) {
      const held = node[name];
      if (!held || /Cache$|^(spPr|txPr|txBody|source_|__source)$/.test(`${name}`)) continue;
      if (name === "textlink" || name === "pivotSource") paths.push([...path, name]);
      else if (name === "f" && held.v_) paths.push([...path, name, "v_"]);
      else if (typeof held === "object") search(held, [...path, name]);
    }
  };
  search(drawing, []);
  return paths;
});
