/** The nearest value between two limits. Where they cross, the upper one holds. */
export function clamp(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}
