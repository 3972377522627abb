import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, containsCell, type RangePath, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { hasLinkFormat, styleWithoutLinkFormat } from "../formats/linkFormat.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { updateStyles } from "../styles/updateStyles.ts";
import type { Hyperlink } from "./hyperlinks.ts";
import { linkIndexOf } from "./linkIndexOf.ts";

/** Returns the target of the link that a formula creates. The formula has no "=" and is relative to the cell. */
export type LinkFinder = (formula: string, cell: CellPath) => string | undefined;

/** Returns the link that the formula of a cell creates. */
export function formulaLinkAt(model: SpreadsheetModel, cell: CellPath, find: LinkFinder): Hyperlink | undefined {
  const [sheet, row, col] = cell;
  const formula = formulaTextAt(model.worksheet[sheet]!.sheetData, row, col) ?? "";
  const address = canCreateLink(formula) && find(formula, cell);
  if (!address) return undefined;
  return address.startsWith("#") ? { location: address.slice(1) } : { target: address };
}

export function canCreateLink(formula: string): boolean {
  return /HYPERLINK\(/i.test(formula);
}

/** Removes the link format of cells whose formulas create links. To be called before these formulas are removed. */
export function removeFormulaLinks(context: InstructionContext, path: RangePath): void {
  const worksheet = context.worksheet(path[0]);
  const linked: RangePath[] = [];
  worksheet.sheetData.walkFormulas((row, col) => {
    if (containsCell(rangeOf(path), row, col) && hasFormulaLinkFormat(context, worksheet, row, col))
      linked.push([path[0], row, col, row, col]);
  });
  if (linked.length) updateStyles(context, linked, (style) => styleWithoutLinkFormat(context, style));
}

/** Whether a cell has a link format because of its formula, and not because of a link on the sheet. */
export function hasFormulaLinkFormat(
  { model }: InstructionContext,
  worksheet: WorksheetNode,
  row: number,
  col: number,
): boolean {
  return (
    canCreateLink(formulaTextAt(worksheet.sheetData, row, col) ?? "") &&
    hasLinkFormat(model.styleSheet, styleAt(worksheet, row, col)) &&
    !linkIndexOf(worksheet).intersects([row, col, row, col])
  );
}
