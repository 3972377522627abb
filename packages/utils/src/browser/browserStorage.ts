/** Returns a web storage, or `undefined` if the user has blocked it: then even reading the property throws. */
export function browserStorage(name: "localStorage" | "sessionStorage"): Storage | undefined {
  try {
    return globalThis[name];
  } catch {
    return undefined;
  }
}
