import { layoutExtras } from "@zorvy/mapper";

/**
 * Loads the equation layout. Afterwards, pages display equations with their fractions, roots, superscripts and
 * subscripts.
 */
export async function loadEquations(): Promise<void> {
  layoutExtras.layOutEquation = (await import("./layOutEquation.ts")).layOutEquation;
}
