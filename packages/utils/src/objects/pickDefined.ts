/** Copies a record without the members that are `undefined`. */
export function pickDefined<Data extends object>(record: Data): Partial<Data> {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Partial<Data>;
}
