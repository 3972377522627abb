import type { ReferenceTransform } from "@zorvy/instructions";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { sheetFormulas, workbookFormulas } from "./adjustedFields.ts";
import { adjustFields } from "./applyReferenceChange.ts";
import { EditedField } from "./EditedField.ts";
import type { ReferenceChange } from "./ReferenceChange.ts";
import { rewriteEachFormula } from "./rewriteCellFormulas.ts";

/** Updates the formulas of all cells, and fixed references elsewhere, after single cells have moved. */
export function adjustReferences(context: InstructionContext, transform: ReferenceTransform): void {
  const reference: ReferenceChange["reference"] = (old, [sheet]) => transform(old, sheet);
  // Outside cells, relative references depend on where they are used.
  const fixed: ReferenceChange["reference"] = (old, home) =>
    old.kind === "range" && !old.absMap.every(Boolean) ? old : reference(old, home);
  adjustFields([new EditedField(context, ["workbook"])], workbookFormulas, { reference: fixed });
  adjustFields(new EditedField(context).each("worksheet.*"), sheetFormulas, { reference: fixed });
  rewriteEachFormula(context, { reference });
}
