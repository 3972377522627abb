import { isSameNumber } from "./compareValues.ts";

/**
 * The whole number that a number agrees with in the 15 digits that count, or else the number itself: 0.57 * 100 is 57.
 */
export function snapToWhole(number: number): number {
  const whole = Math.round(number);
  return isSameNumber(number, whole) ? whole : number;
}

/** The greatest whole number that isn't above a number, in the 15 digits that count. */
export function floorOf(number: number): number {
  return Math.floor(snapToWhole(number));
}

/** The smallest whole number that isn't below a number, in the 15 digits that count. */
export function ceilingOf(number: number): number {
  return Math.ceil(snapToWhole(number));
}

/** Rounds half a unit away from zero. */
export function roundOf(number: number): number {
  return Math.sign(number) * Math.floor(snapToWhole(Math.abs(number) * 2) / 2 + 0.5);
}

/** Subtracts, and gives zero where the two agree in the 15 digits that count. */
export function difference(first: number, second: number): number {
  return isSameNumber(first, second) ? 0 : first - second;
}
