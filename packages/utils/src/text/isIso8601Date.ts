const DATE_TIME = /^(\d{4}-\d\d(?:-\d\d)?)(?:T\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:\d\d)?)?$/;

/** Whether a value is a text that names a day, or a time of a day, in the form of ISO 8601. */
export function isIso8601Date(value: unknown): value is string {
  const date = typeof value === "string" && DATE_TIME.exec(value)?.[1];
  if (!date || Number.isNaN(Date.parse(value))) return false;
  // The platform reads February 30 as a day in March.
  return new Date(date).toISOString().startsWith(date);
}
