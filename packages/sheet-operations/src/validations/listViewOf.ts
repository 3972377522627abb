import type { ValidationNode } from "./validationIndexOf.ts";

/** How the cells of a list show it: with a coloured chip, with the arrow that opens the list, or only with the text. */
export type ListView = "chip" | "arrow" | "text";

/**
 * Returns how the cells of a list show it, or `undefined` if the validation isn't a list or doesn't define this. Lists
 * of other programs don't: only the selected cell then has an arrow, because such lists often cover whole columns.
 */
export function listViewOf(validation: ValidationNode | undefined): ListView | undefined {
  if (validation?.type !== "list") return undefined;
  // Despite its name, this attribute hides the arrow.
  if (validation.showDropDown) return "text";
  return validation.viewType === "chip" || validation.viewType === "arrow" ? validation.viewType : undefined;
}
