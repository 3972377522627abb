import { formatKindOf, localDateFormatsOf, numberFormatterOf, separatorsOf } from "@zorvy/formulas";

/** The kinds of numbers that aren't added together. */
type Quantity = "amount" | "time" | "date";

interface Totals {
  count: number;
  sum: number;
  min: number;
  max: number;
  /** The number format that all numbers have, or `undefined` if they differ. */
  code: string | undefined;
}

interface SummaryOptions {
  readonly locale: string;
  readonly date1904: boolean;
  /** Returns the format code of a style. */
  readonly codeOf: (style: number) => string;
}

/** A duration, which continues after 24 hours. */
const SPAN = "[h]:mm:ss";
const DIGITS = 15;

/** Summarizes numbers of the same kind. If there are amounts, times and dates are left out. Dates have no sum. */
export class NumberSummary {
  count = 0;
  readonly #totals = new Map<Quantity, Totals>();
  readonly #formats = new Map<number, readonly [Quantity, code: string]>();

  constructor(private readonly options: SummaryOptions) {}

  add(value: number, style: number): void {
    const [quantity, code] = this.#formatOf(style);
    this.count++;
    const totals = this.#totals.get(quantity);
    if (!totals) {
      this.#totals.set(quantity, { count: 1, sum: value, min: value, max: value, code });
      return;
    }
    totals.count++;
    totals.sum += value;
    totals.min = Math.min(totals.min, value);
    totals.max = Math.max(totals.max, value);
    if (totals.code !== code) totals.code = undefined;
  }

  /** The formatted results. */
  get texts(): { readonly [name in "sum" | "average" | "min" | "max"]?: string } {
    const quantity = (["amount", "time", "date"] as const).find((name) => this.#totals.has(name));
    if (!quantity) return {};
    const { count, sum, min, max, code } = this.#totals.get(quantity)!;
    const usual = { amount: undefined, time: SPAN, date: localDateFormatsOf(this.options.locale).shortDate }[quantity];
    const show = (value: number) => this.#show(value, code ?? usual);
    const others = { average: show(sum / count), min: show(min), max: show(max) };
    if (quantity === "date") return others;
    return { sum: quantity === "time" ? this.#show(sum, SPAN) : show(sum), ...others };
  }

  #formatOf(style: number): readonly [Quantity, string] {
    let format = this.#formats.get(style);
    if (!format) {
      const code = this.options.codeOf(style);
      const kind = formatKindOf(code);
      format = [kind === "date" || kind === "time" ? kind : "amount", code];
      this.#formats.set(style, format);
    }
    return format;
  }

  /** Formats a number. Adds thousands separators if there is no format, or one without them. */
  #show(value: number, code = "General"): string {
    const exact = Number(value.toPrecision(DIGITS));
    const kind = formatKindOf(code);
    const grouped = code.replace(/^0(?=\.0+$|$)/, "#,##0");
    const { value: text, isOutOfRange } = numberFormatterOf(grouped, this.options)(exact);
    // Some formats hide the number.
    return kind === "general" || kind === "text" || !text || isOutOfRange ? this.#showPlainly(exact) : text;
  }

  #showPlainly(value: number): string {
    const general = numberFormatterOf("General", this.options)(value).value;
    if (/E/.test(general)) return general;
    const [, decimals = ""] = general.split(separatorsOf(this.options.locale).decimal);
    const code = decimals ? `#,##0.${"0".repeat(decimals.length)}` : "#,##0";
    return numberFormatterOf(code, this.options)(value).value;
  }
}
