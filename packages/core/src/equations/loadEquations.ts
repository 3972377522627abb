import { layoutExtras } from "@zorvy/mapper";

/** From now on, pages show the equations whose parts are known with fractions, roots and indices in their places. */
export async function loadEquations(): Promise<void> {
  layoutExtras.layOutEquation = (await import("./layOutEquation.ts")).layOutEquation;
}
