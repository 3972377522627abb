/** Whether a number can be a time since some beginning, or a duration. */
export function isTime(value: number): boolean {
  return Number.isFinite(value) && value >= 0;
}
