/** Whether a number can be a timestamp or a duration. */
export function isValidTime(value: number): boolean {
  return Number.isFinite(value) && value >= 0;
}
