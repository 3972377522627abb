import { extractFormulaPaths, type FormulaReference } from "@zorvy/formulas";
import type { RangePath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { cellsOfTable } from "./cellsOfReference.ts";
import { resolveDefinedName } from "./resolveDefinedName.ts";
import { sheetIndexByName } from "./sheetIndexByName.ts";

/** Limits the recursion, because names can refer to each other in a circle. */
const MAX_NAME_DEPTH = 8;
/** How files refer to a name of their own workbook. */
const OWN_WORKBOOK = "[0]";
/** Matches rows of a table other than its data, such as "[#Headers]". */
const OTHER_ROWS = /\[\s*#(?!Data\b)/i;

/**
 * Returns the ranges of a reference: one, or several in parentheses, as in the series of a chart. Without a sheet name,
 * they are on `sheet`. Returns `undefined` for unknown sheets and names, other files, deleted cells, and formulas that
 * calculate the reference.
 */
export function rangesOfReference(
  model: SpreadsheetModel,
  text: string,
  sheet: number,
  depth = 0,
): readonly RangePath[] | undefined {
  const references = extractFormulaPaths(text);
  const between = references.reduceRight((rest, { start, end }) => rest.slice(0, start) + rest.slice(end), text);
  if (!references.length || /[^\s=(),;]/.test(between) || depth > MAX_NAME_DEPTH) return undefined;
  const ranges = references.map((reference) => {
    if (reference.kind !== "table") return rangesOf(model, reference, sheet, depth);
    const cells = !OTHER_ROWS.test(text.slice(reference.start, reference.end)) && cellsOfTable(model, reference);
    return cells ? [cells] : undefined;
  });
  return ranges.some((own) => !own) ? undefined : ranges.flatMap((own) => own!);
}

function rangesOf(
  model: SpreadsheetModel,
  { workbook = OWN_WORKBOOK, reference, reference2, ...own }: FormulaReference,
  home: number,
  depth: number,
): readonly RangePath[] | undefined {
  const sheet = reference === undefined ? home : sheetIndexByName(model, reference);
  if (workbook !== OWN_WORKBOOK || reference2 !== undefined || sheet === undefined) return undefined;
  if (own.kind === "range") return model.worksheet[sheet] && [[sheet, ...own.path]];
  const definition = own.kind === "name" ? resolveDefinedName(model, own.name, sheet) : undefined;
  return definition === undefined ? undefined : rangesOfReference(model, definition, sheet, depth + 1);
}
