import { layoutExtras } from "@zorvy/mapper";

/** From now on, pages show the formulas whose parts are known with fractions, roots and indices in their places. */
export async function loadFormulas(): Promise<void> {
  layoutExtras.layOutFormula = (await import("./layOutFormula.ts")).layOutFormula;
}
