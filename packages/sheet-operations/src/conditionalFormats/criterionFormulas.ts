/** The fields of a rule that determine its formula. */
export interface PlainCriterion {
  readonly type?: string;
  readonly text?: string;
  readonly timePeriod?: string;
}

const today = (cell: string, days: string) => `FLOOR(${cell},1)=TODAY()${days}`;
/** Weeks begin on Sunday, as in all programs with these rules. */
const week = (cell: string, days: string) => `FLOOR(${cell},1)-WEEKDAY(${cell})=TODAY()-WEEKDAY(TODAY())${days}`;
const month = (cell: string, months: string) =>
  `AND(MONTH(${cell})=MONTH(EDATE(TODAY(),${months})),YEAR(${cell})=YEAR(EDATE(TODAY(),${months})))`;

const periods: Readonly<Record<string, (cell: string) => string>> = {
  today: (cell) => today(cell, ""),
  yesterday: (cell) => today(cell, "-1"),
  tomorrow: (cell) => today(cell, "+1"),
  last7Days: (cell) => `AND(TODAY()-FLOOR(${cell},1)<=6,FLOOR(${cell},1)<=TODAY())`,
  thisWeek: (cell) => week(cell, ""),
  lastWeek: (cell) => week(cell, "-7"),
  nextWeek: (cell) => week(cell, "+7"),
  thisMonth: (cell) => month(cell, "0"),
  lastMonth: (cell) => month(cell, "-1"),
  nextMonth: (cell) => month(cell, "1"),
};

const texts: Readonly<Record<string, (cell: string, text: string) => string>> = {
  containsText: (cell, text) => `NOT(ISERROR(SEARCH(${text},${cell})))`,
  notContainsText: (cell, text) => `ISERROR(SEARCH(${text},${cell}))`,
  beginsWith: (cell, text) => `LEFT(${cell},LEN(${text}))=${text}`,
  endsWith: (cell, text) => `RIGHT(${cell},LEN(${text}))=${text}`,
};

const states: Readonly<Record<string, (cell: string) => string>> = {
  containsBlanks: (cell) => `LEN(TRIM(${cell}))=0`,
  notContainsBlanks: (cell) => `LEN(TRIM(${cell}))>0`,
  containsErrors: (cell) => `ISERROR(${cell})`,
  notContainsErrors: (cell) => `NOT(ISERROR(${cell}))`,
};

/**
 * Returns the formula that is equivalent to the other fields of a rule, because some programs only read the formula,
 * and others only the fields. Returns `undefined` for a rule that has its own formula or needs none.
 */
export function criterionFormula({ type = "", text, timePeriod = "" }: PlainCriterion, cell: string) {
  if (type === "timePeriod") return periods[timePeriod]?.(cell);
  if (text === undefined) return states[type]?.(cell);
  return texts[type]?.(cell, `"${text.replaceAll('"', '""')}"`);
}

/**
 * Returns the text that cells are compared with, or `undefined` if the formula reads it from a cell or contains several
 * strings.
 */
export function textOfCriterion(formula = "", text?: string): string | undefined {
  const [written, ...others] = new Set(formula.match(/"(?:[^"]|"")*"/g));
  if (formula && (written === undefined || others.length)) return undefined;
  return text ?? written?.slice(1, -1).replaceAll('""', '"');
}
