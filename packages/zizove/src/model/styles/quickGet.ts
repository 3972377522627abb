const stepsOf = new Map<string, readonly string[]>();

/** Reads a member of a record by its path: "sz", "rFonts.value". Nothing where a step is missing. */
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
