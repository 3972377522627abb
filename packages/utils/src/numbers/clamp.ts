/** Returns the nearest value within two limits. If `least` is greater than `most`, returns `most`. */
export function clamp(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}
