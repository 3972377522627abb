import { type FormulaReference, isSameName, LOST_REFERENCE, mapFormulaReferences, withRange } from "@zorvy/formulas";
import { fromA1Text, type Range, toA1Text } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { type DefinedNameNode, type ModelPath, memoizeByObject, type PartNode } from "@zorvy/workbook";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";
import { type Change, formulaAfter } from "./Change.ts";
import type { EditedField } from "./EditedField.ts";

/** For a field whose text is a formula without its "=". */
export function followFormula(edited: EditedField<string>, change: Change): void {
  edited.set(formulaAfter(change, edited.value, [edited.sheet]));
}

/** A name's relative rows and columns count from the cell that uses it, so they stay when cells move. */
export function followName(edited: EditedField<DefinedNameNode>, change: Change): void {
  const { v_: formula, localSheetId = -1 } = edited.value;
  const follow = (old: FormulaReference) => {
    if (!change.cells || old.kind !== "range") return change.reference(old, [localSheetId]);
    const isRelative = (index: number) => old.path[index]! >= 0 && !old.absMap[index];
    const next = change.reference(old, [localSheetId]);
    if (![0, 1, 2, 3].some(isRelative)) return next;
    if (!change.cells.shift) return old;
    const along = change.cells.shift.md === "Y" ? 0 : 1;
    if (next?.kind !== "range") return isRelative(along) || isRelative(along + 2) ? old : next;
    return withRange(
      next,
      next.path.map((line, index) => (isRelative(index) ? old.path[index] : line)) as unknown as Range,
    );
  };
  const next = mapFormulaReferences(formula, follow);
  const isOfTitles = isSameName(edited.value.name, "_xlnm.Print_Titles") && next.includes(LOST_REFERENCE);
  // Rows or columns that are gone are no longer repeated on paper. Commas in the name of a sheet part nothing.
  const kept = isOfTitles
    ? next.match(/(?:'(?:[^']|'')*'|[^',])+/g)!.filter((titles) => !titles.includes(LOST_REFERENCE))
    : [next];
  if (kept.length) edited.at("v_").set(kept.join());
  else edited.remove();
}

/** Only a link into this workbook names its cells. */
export function followLink(edited: EditedField<PartNode<"s:CT_Hyperlink">>, change: Change): void {
  const { location, target, id } = edited.value;
  if (location && !target && !id) followFormula(edited.at("location"), change);
}

/** The formulas of a control that has no node, or that stands in a group. */
export function followElement(edited: EditedField, change: Change): void {
  if (/^Fmla/.test(edited.value.__tag)) followFormula(edited.at("content"), change);
  else for (const inner of edited.each("children.*")) followElement(inner, change);
}

/**
 * The cells that a pivot table or a consolidation reads. Where they are gone it goes on naming them, and keeps its
 * data. It is set as a whole, since its range means nothing without its sheet.
 */
export function followSource(edited: EditedField<PartNode<"s:CT_WorksheetSource">>, change: Change): void {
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

/** All that the charts and shapes of a drawing read, at any depth. */
export function followDrawing(edited: EditedField<object>, change: Change): void {
  for (const path of formulasOfDrawing(edited.value)) {
    if (path.at(-1) === "pivotSource") followPivotSource(edited.at(...path), change);
    else followFormula(edited.at(...path), change);
  }
}

/** A pivot chart names its table as "[file]sheet!table", never with quotes. Without that table it is a plain chart. */
function followPivotSource(edited: EditedField<PartNode<"c:CT_PivotSource">>, change: Change): void {
  const [, file = "", sheet, table] = /^(\[[^\]]*\])?(.+)!([^!]*)$/.exec(edited.value.name?.v_ ?? "") ?? [];
  if (!sheet) return;
  const { model } = edited.context;
  const pivotTables = model.worksheet[sheetIndexByName(model, sheet) ?? -1]?.pivotTables;
  const location = pivotTables?.find(({ name }) => isSameName(name, table))?.location;
  const next = change.reference(referenceTo(sheet, location?.ref), [edited.sheet]);
  if (next) edited.at("name", "v_").set(`${file}${next.reference}!${table}`);
  else edited.set(undefined);
}

/** Without a range it names only the sheet. */
function referenceTo(sheet: string | undefined, ref = ""): FormulaReference {
  const path = fromA1Text(ref);
  return path
    ? { kind: "range", reference: sheet, path, absMap: ["$", "$", "$", "$"] }
    : { kind: "lost", reference: sheet };
}

const formulasOfDrawing = memoizeByObject((drawing: object): ModelPath[] => {
  const paths: ModelPath[] = [];
  const search = (node: any, path: ModelPath) => {
    // The ranges of labels and of series that are filtered out lie in extensions, for which there are no nodes.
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
