import type { InstructionContext } from "../context/InstructionContext.ts";
import { type AdjustedField, sheetFormulas, sheetRanges, shiftedRanges, workbookFormulas } from "./adjustedFields.ts";
import { EditedField } from "./EditedField.ts";
import type { ReferenceChange } from "./ReferenceChange.ts";
import { rewriteCellFormulas } from "./rewriteCellFormulas.ts";

/**
 * Updates everything that refers to cells. Call it before the change itself is added. If cells move, the instruction
 * that moves them also adjusts their formulas.
 */
export function applyReferenceChange(context: InstructionContext, change: ReferenceChange): void {
  const sheets = new EditedField(context).each("worksheet.*");
  adjustFields([new EditedField(context, ["workbook"])], workbookFormulas, change);
  adjustFields(sheets, sheetFormulas, change);
  const { cells } = change;
  if (!cells) {
    rewriteCellFormulas(context, change);
    return;
  }
  const changed = sheets.filter(({ sheet }) => cells.bounds.some((bound) => bound[0] === sheet));
  adjustFields(changed, cells.shift ? [...sheetRanges, ...shiftedRanges] : sheetRanges, { ...change, cells });
}

/** Updates the fields at some places below the given nodes. */
export function adjustFields<Kind extends ReferenceChange>(
  roots: EditedField[],
  places: readonly AdjustedField<Kind>[],
  change: Kind,
): void {
  for (const [pattern, follow] of places) {
    // Collects all fields first, so that none is updated twice after it has moved to another sheet.
    for (const edited of roots.flatMap((root) => root.each(pattern))) follow(edited, change);
  }
}
