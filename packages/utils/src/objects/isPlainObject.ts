/** Whether a value is a record written as `{}`, not an array, an instance of a class or another built-in object. */
export function isPlainObject(value: unknown): value is Record<string, unknown> {
  if (typeof value !== "object" || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  // Records of another page or context have an `Object.prototype` of their own, so it is known by its place.
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}
