/** Whether a value is a plain object such as `{}`, not an array, a class instance or another built-in object. */
export function isPlainObject(value: unknown): value is Record<string, unknown> {
  if (typeof value !== "object" || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  // Plain objects of another page or context have a different `Object.prototype`, so it is recognised by having no
  // prototype itself.
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}
