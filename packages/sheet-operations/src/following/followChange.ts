import type { InstructionContext } from "../context/InstructionContext.ts";
import type { Change } from "./Change.ts";
import { EditedField } from "./EditedField.ts";
import { type Place, sheetFormulas, sheetRanges, shiftedRanges, workbookFormulas } from "./places.ts";
import { rewriteCellFormulas } from "./rewriteCellFormulas.ts";

/**
 * Updates everything that refers to cells. Call it before the change itself is added. If cells move, the instruction
 * that moves them also adjusts their formulas.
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

/** Updates the fields at some places below the given nodes. */
export function followPlaces<Kind extends Change>(
  roots: EditedField[],
  places: readonly Place<Kind>[],
  change: Kind,
): void {
  for (const [pattern, follow] of places) {
    // Collects all fields first, so that none is updated twice after it has moved to another sheet.
    for (const edited of roots.flatMap((root) => root.each(pattern))) follow(edited, change);
  }
}
