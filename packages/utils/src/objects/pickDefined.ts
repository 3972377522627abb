/** A copy of a record without what has no value. */
export function pickDefined<Data extends object>(record: Data): Partial<Data> {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Partial<Data>;
}
