import type { ReferenceTransform } from "@zorvy/instructions";
import type { InstructionContext } from "../context/InstructionContext.ts";
import type { Change } from "./Change.ts";
import { EditedField } from "./EditedField.ts";
import { followPlaces } from "./followChange.ts";
import { sheetFormulas, workbookFormulas } from "./places.ts";
import { rewriteEachFormula } from "./rewriteCellFormulas.ts";

/** Updates the formulas of all cells, and fixed references elsewhere, after single cells have moved. */
export function followReferences(context: InstructionContext, transform: ReferenceTransform): void {
  const reference: Change["reference"] = (old, [sheet]) => transform(old, sheet);
  // Outside cells, relative references depend on where they are used.
  const fixed: Change["reference"] = (old, home) =>
    old.kind === "range" && !old.absMap.every(Boolean) ? old : reference(old, home);
  followPlaces([new EditedField(context, ["workbook"])], workbookFormulas, { reference: fixed });
  followPlaces(new EditedField(context).each("worksheet.*"), sheetFormulas, { reference: fixed });
  rewriteEachFormula(context, { reference });
}
