/** Puts a value on the console, as a member of `devtools`. Returns the function that takes it away again. */
export function expose(name: string, value: unknown): () => void {
  const page = globalThis as { devtools?: Record<string, unknown> };
  page.devtools ??= {};
  const shown = page.devtools;
  shown[name] = value;
  return () => {
    if (shown[name] === value) delete shown[name];
    if (!Object.keys(shown).length) delete page.devtools;
  };
}
