import type { ValidationNode } from "./validationIndexOf.ts";

/** How a list is shown in its cells: by a coloured chip, by the arrow that opens it, or not at all. */
export type ListView = "chip" | "arrow" | "text";

/**
 * How a validation is shown in its cells, if it is a list and says so. Those of other programs don't: as there, only
 * the selected cell has an arrow then. Such lists often span whole columns.
 */
export function listViewOf(validation: ValidationNode | undefined): ListView | undefined {
  if (validation?.type !== "list") return undefined;
  // The attribute hides the arrow, whatever its name says.
  if (validation.showDropDown) return "text";
  return validation.viewType === "chip" || validation.viewType === "arrow" ? validation.viewType : undefined;
}
