import betainc from "@stdlib/math-base-special-betainc";
import betaincinv from "@stdlib/math-base-special-betaincinv";

/** Degrees of freedom are whole numbers. All others make a result NaN, and so an error. */
export const wholeDegrees = (degrees: number) => (degrees >= 1 && degrees <= 1e10 ? Math.trunc(degrees) : Number.NaN);

export const isChance = (chance: number) => chance >= 0 && chance <= 1;

/**
 * The chance that one part of a whole, which has the beta distribution, is at most part / (part + rest), or at least
 * that. The smaller of the two shares goes into the function, as the greater one would have lost its last digits.
 */
export function chanceOfShare(part: number, rest: number, a: number, b: number, isAbove: boolean): number {
  if (part < rest) return betainc(part / (part + rest), a, b, true, isAbove);
  return betainc(rest / (part + rest), b, a, true, !isAbove);
}

/** The proportion part / rest that a chance belongs to. */
export function proportionOf(chance: number, a: number, b: number, isAbove: boolean): number {
  return betaincinv(chance, a, b, isAbove) / betaincinv(chance, b, a, !isAbove);
}
