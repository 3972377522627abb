import type { ValidationNode } from "./validationIndexOf.ts";

/** How a list is shown in its cells: by a coloured chip, by the arrow that opens it, or not at all. */
export type ListView = "chip" | "arrow" | "text";

/** How a validation is shown in its cells, if it is a list. Those of other programs have an arrow. */
export function listViewOf(validation: ValidationNode | undefined): ListView | undefined {
  if (validation?.type !== "list") return undefined;
  // The attribute hides the arrow, whatever its name says.
  if (validation.showDropDown) return "text";
  return validation.viewType === "chip" ? "chip" : "arrow";
}
