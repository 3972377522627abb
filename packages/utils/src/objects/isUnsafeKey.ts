/** Whether a key from outside could reach the machinery of objects instead of their data. */
export function isUnsafeKey(key: string): boolean {
  return key === "__proto__" || key === "constructor" || key === "prototype";
}
