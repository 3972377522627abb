const stepsOf = new Map<string, readonly string[]>();

/** Returns a member of a record by its path, such as "sz" or "rFonts.value", or `undefined` if any step is missing. */
export function quickGet(record: any, path: string): any {
  if (record === undefined || record === null) return undefined;
  if (!path.includes(".")) return record[path];
  let steps = stepsOf.get(path);
  if (!steps) stepsOf.set(path, (steps = path.split(".")));
  let value = record;
  for (const step of steps) {
    if (value === undefined || value === null) return undefined;
    value = value[step];
  }
  return value;
}
