const DATE_TIME = /^(\d{4}-\d\d(?:-\d\d)?)(?:T\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:\d\d)?)?$/;

/** Whether a value is a string with an ISO 8601 date, with or without a time. */
export function isIso8601Date(value: unknown): value is string {
  const date = typeof value === "string" && DATE_TIME.exec(value)?.[1];
  if (!date || Number.isNaN(Date.parse(value))) return false;
  // `Date.parse` accepts February 30 as a day in March.
  return new Date(date).toISOString().startsWith(date);
}
