import { buildSectionFormatter, OUT_OF_RANGE } from "./buildSectionFormatter.ts";
import type { FormatItem } from "./FormatItem.ts";
import type { FormatOptions, FormattedValue } from "./FormattedValue.ts";
import { localDateFormatsOf } from "./formatLocales.ts";
import { parseFormatCode } from "./parseFormatCode.ts";

/** Formats a number or a string. */
export type NumberFormatter = (value: number | string) => FormattedValue;

type Condition = readonly [operator: string, limit: number];

const GENERAL: readonly FormatItem[] = [{ type: "general", value: "General" }];
/** The cache is limited, because formulas can create any number of formats. */
const MAX_CACHED = 2000;
const formatters = new Map<string, NumberFormatter>();

/** Returns the formatter for a number format. Each format is compiled only once. */
export function numberFormatterOf(code: string, options: FormatOptions): NumberFormatter {
  const key = `${options.locale} ${options.date1904} ${code}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    if (formatters.size >= MAX_CACHED) formatters.clear();
    formatter = buildNumberFormatter(parseFormatCode(code || "General"), options);
    formatters.set(key, formatter);
  }
  return formatter;
}

function buildNumberFormatter(parsed: readonly FormatItem[][], options: FormatOptions): NumberFormatter {
  const sections = parsed.slice(0, 4).map((items) => withSystemFormat(items, options.locale));
  const endsWithText = sections.length === 4 || sections.at(-1)!.some(({ type }) => type === "text-format");
  const formatText = buildSectionFormatter(endsWithText ? sections.pop()! : GENERAL, options);
  const own = sections.map(conditionOf);
  // With a single section, numbers that don't meet its condition use the general format.
  if (sections.length === 0 || (sections.length === 1 && own[0])) sections.push(GENERAL);

  const implied: Condition[] = [];
  if (sections.length > 1) implied.push([sections.length > 2 ? ">" : ">=", 0]);
  if (sections.length > 2 || (sections.length > 1 && !own[0])) implied.push(["<", 0]);
  const choices = sections.map((items, at) => {
    const condition = own[at] ?? implied[at];
    // If a section is only used for negative numbers, it contains their sign itself.
    const hasSign = condition !== undefined && isOnlyNegative(condition);
    return { condition, hasSign, format: buildSectionFormatter(items, options) };
  });

  return (value) => {
    if (typeof value === "string") return formatText(value);
    if (!Number.isFinite(value)) return OUT_OF_RANGE;
    for (const { condition, hasSign, format } of choices) {
      if (!condition || meets(value, condition)) return format(hasSign ? -value : value);
    }
    return { value: "", color: undefined, isString: false, renderedItems: [] };
  };
}

/**
 * Two special language codes represent the user's own long date and time format. The rest of the section is ignored.
 */
function withSystemFormat(items: readonly FormatItem[], locale: string): readonly FormatItem[] {
  const code = items.find(({ type }) => type === "code")?.value ?? "";
  if (/^-(F800|x-sysdate)$/i.test(code)) return parseFormatCode(localDateFormatsOf(locale).longDate)[0]!;
  if (/^-(F400|x-systime)$/i.test(code)) return parseFormatCode(localDateFormatsOf(locale).time)[0]!;
  return items;
}

function conditionOf(items: readonly FormatItem[]): Condition | undefined {
  for (const { type, value } of items) {
    const match = type === "meta" && /^(<>|[<>]=?|=)(.+)$/.exec(value);
    if (match) return [match[1]!, Number(match[2])];
  }
}

function meets(value: number, [operator, limit]: Condition): boolean {
  return operator.includes(value < limit ? "<" : value > limit ? ">" : "=");
}

function isOnlyNegative(condition: Condition): boolean {
  return condition[1] <= 0 && !meets(0, condition) && !meets(1, condition);
}
