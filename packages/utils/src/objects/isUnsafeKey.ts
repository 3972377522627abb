/** Whether a key could change an object's prototype instead of its data. Such keys in external data must be ignored. */
export function isUnsafeKey(key: string): boolean {
  return key === "__proto__" || key === "constructor" || key === "prototype";
}
