/** Converts any value to a string, even an object whose `toString` throws. */
export function toSafeString(value: unknown): string {
  try {
    return String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}
