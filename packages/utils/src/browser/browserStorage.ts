/** A page's storage, or nothing where there is none: users can deny it, and then the mere question throws. */
export function browserStorage(name: "localStorage" | "sessionStorage"): Storage | undefined {
  try {
    return globalThis[name];
  } catch {
    return undefined;
  }
}
