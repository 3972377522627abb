import { isSameNumber } from "./compareValues.ts";

/**
 * Returns the nearest integer if it agrees with the number in 15 significant digits, otherwise the number itself. So 57
 * percent of 100 is 57.
 */
export function snapToWhole(number: number): number {
  const whole = Math.round(number);
  return isSameNumber(number, whole) ? whole : number;
}

/** Returns the greatest integer that isn't above a number, after `snapToWhole`. */
export function floorExactly(number: number): number {
  return Math.floor(snapToWhole(number));
}

/** Returns the smallest integer that isn't below a number, after `snapToWhole`. */
export function ceilExactly(number: number): number {
  return Math.ceil(snapToWhole(number));
}

/** Rounds half away from zero. */
export function roundHalfAway(number: number): number {
  return Math.sign(number) * Math.floor(snapToWhole(Math.abs(number) * 2) / 2 + 0.5);
}

/** Subtracts, and returns zero if the numbers agree in 15 significant digits. */
export function subtractExactly(first: number, second: number): number {
  return isSameNumber(first, second) ? 0 : first - second;
}
