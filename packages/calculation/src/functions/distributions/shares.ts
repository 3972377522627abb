import betainc from "@stdlib/math-base-special-betainc";
import betaincinv from "@stdlib/math-base-special-betaincinv";

/** Truncates degrees of freedom to an integer. Returns `NaN` if they are out of range. */
export const truncateDegrees = (degrees: number) =>
  degrees >= 1 && degrees <= 1e10 ? Math.trunc(degrees) : Number.NaN;

export const isProbability = (chance: number) => chance >= 0 && chance <= 1;

/**
 * Returns the probability that a beta-distributed share is at most, or at least, part / (part + rest). Uses the smaller
 * of the two shares, because the larger one has lost precision.
 */
export function betaProbability(part: number, rest: number, a: number, b: number, isAbove: boolean): number {
  if (part < rest) return betainc(part / (part + rest), a, b, true, isAbove);
  return betainc(rest / (part + rest), b, a, true, !isAbove);
}

/** Returns the ratio part / rest for a probability. */
export function inverseBetaRatio(chance: number, a: number, b: number, isAbove: boolean): number {
  return betaincinv(chance, a, b, isAbove) / betaincinv(chance, b, a, !isAbove);
}
