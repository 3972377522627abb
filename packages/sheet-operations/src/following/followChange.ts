import type { InstructionContext } from "../context/InstructionContext.ts";
import type { Change } from "./Change.ts";
import { EditedField } from "./EditedField.ts";
import { type Place, sheetFormulas, sheetRanges, shiftedRanges, workbookFormulas } from "./places.ts";
import { rewriteCellFormulas } from "./rewriteCellFormulas.ts";

/**
 * Makes all that refers to cells follow a change. Call it before the change itself is added. Where cells move, their
 * formulas are left to the instruction that moves them.
 */
export function followChange(context: InstructionContext, change: Change): void {
  const sheets = new EditedField(context).each("worksheet.*");
  followPlaces([new EditedField(context, ["workbook"])], workbookFormulas, change);
  followPlaces(sheets, sheetFormulas, change);
  const { cells } = change;
  if (!cells) {
    rewriteCellFormulas(context, change);
    return;
  }
  const changed = sheets.filter(({ sheet }) => cells.bounds.some((bound) => bound[0] === sheet));
  followPlaces(changed, cells.shift ? [...sheetRanges, ...shiftedRanges] : sheetRanges, { ...change, cells });
}

/** Walks some places from the given nodes. */
export function followPlaces<Kind extends Change>(
  roots: EditedField[],
  places: readonly Place<Kind>[],
  change: Kind,
): void {
  for (const [pattern, follow] of places) {
    // All are found first, so that one that goes to another sheet isn't met again there.
    for (const edited of roots.flatMap((root) => root.each(pattern))) follow(edited, change);
  }
}
