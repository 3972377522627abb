import { fromSqref, type Range } from "@zorvy/ranges";
import { formulaLinkAt, type Hyperlink, linkIndexOf } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { calculationStore } from "../calculation/CalculationStore.ts";

/** A link, and the cells that have it. */
export interface CellLink {
  readonly range: Range;
  readonly link: Hyperlink;
  /** The address outside the workbook. */
  readonly address?: string;
  /** Whether the formula of the cell creates the link, which can then only be changed by editing the formula. */
  readonly isFormula?: boolean;
}

/** Returns the link of a cell or of a merged range. */
export function linkAt(model: SpreadsheetModel, sheet: number, cell: Range): CellLink | undefined {
  const worksheet = model.worksheet[sheet];
  if (!worksheet) return undefined;
  const [index] = linkIndexOf(worksheet).search(cell);
  if (index === undefined) {
    const link = formulaLinkAt(model, [sheet, cell[0], cell[1]], calculationStore.findLink);
    return link && { range: cell, link, address: link.target, isFormula: true };
  }
  const { ref, target, location = "", tooltip } = worksheet.hyperlinks.hyperlink[index]!;
  const [range = cell] = fromSqref(ref);
  if (!target) return { range, link: { location, tooltip } };
  return { range, link: { target, location, tooltip }, address: target + (location && `#${location}`) };
}
