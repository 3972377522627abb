import { fromSqref, type Range } from "@zorvy/ranges";
import { formulaLinkAt, type Hyperlink, linkIndexOf } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { calculationStore } from "../calculation/CalculationStore.ts";

/** A link with the cells that it lies on. */
export interface CellLink {
  readonly range: Range;
  readonly link: Hyperlink;
  /** Where it leads outside the workbook. */
  readonly address?: string;
  /** The formula of the cell makes it, and can only be changed itself. */
  readonly isFormula?: boolean;
}

/** The link of a cell, or of a merged range. */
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
