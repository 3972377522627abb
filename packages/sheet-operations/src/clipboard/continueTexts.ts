const LANGUAGES = ["ru", "en", "tr", "kk"];
/** A Monday in January. */
const START = Date.UTC(2024, 0, 1);

/** As they are mostly written, against the forms of the standard. */
const RUSSIAN_MONTHS = "янв фев мар апр май июн июл авг сен окт ноя дек".split(" ");
/** What stands around the number of a quarter. */
const QUARTER = /^(-й|-ші)?[^\p{L}\p{N}]*(квартал|кв|quarter|qtr|q|çeyrek|тоқсан)[^\p{L}\p{N}]*$/iu;
const YEAR = /^(.*\S)(\s+)(\d{4})(\s*(?:г|год|ж|жыл)?\.?)$/iu;

let lists: readonly (readonly string[])[] | undefined;

/** The names of months and weekdays, in full and short, in all languages of the program. */
function namesInOrder(): readonly (readonly string[])[] {
  const list = (count: number, dateOf: (at: number) => number, options: Intl.DateTimeFormatOptions) =>
    LANGUAGES.map((language) => {
      const format = new Intl.DateTimeFormat(language, { ...options, timeZone: "UTC" });
      return Array.from({ length: count }, (_, at) => format.format(dateOf(at)).toLowerCase());
    });
  const names = (["long", "short"] as const).flatMap((length) => [
    ...list(12, (at) => Date.UTC(2024, at, 1), { month: length }),
    ...list(7, (at) => START + at * 86_400_000, { weekday: length }),
  ]);
  const withoutDots = names.map((list) => list.map((name) => name.replace(".", "")));
  return [RUSSIAN_MONTHS, ...names, ...withoutDots];
}

/** The four quarters as a text names one of them: "1 квартал", "IV кв.", "Q2". */
function quartersLike(text: string): readonly string[] | undefined {
  const [, before = "", number = "", after = ""] =
    /^(\P{N}*?)([1-4]|(?<!\p{L})(?:I{1,3}|IV)(?!\p{L}))(\P{N}*)$/u.exec(text) ?? [];
  if (!QUARTER.test(after + before)) return undefined;
  const numbers = /\d/.test(number) ? ["1", "2", "3", "4"] : ["I", "II", "III", "IV"];
  return numbers.map((other) => before + other + after);
}

/** Goes on with names that come round again, and with the year behind them if there is one. */
function continueNames(texts: readonly string[], isBackwards: boolean): ((at: number) => string) | undefined {
  const parts = texts.map((text) => YEAR.exec(text));
  const bodies = parts.every((part) => part) ? parts.map((part) => part![1]!) : texts;
  const [first = ""] = bodies;
  lists ??= namesInOrder();
  const isIn = (list: readonly string[]) => {
    const known = list.map((name) => name.toLowerCase());
    return bodies.every((body) => known.includes(body.toLowerCase()));
  };
  const names = [...lists, quartersLike(first) ?? []].find(isIn);
  if (!names) return undefined;
  const { length } = names;
  const places = bodies.map((body) => names.findIndex((name) => name.toLowerCase() === body.toLowerCase()));
  const nameAt = (place: number) => inCaseOf(first, names[place]!);
  if (bodies === texts) {
    const next = stepsOf(places, isBackwards, length);
    return next && ((at) => nameAt(next(at)));
  }
  const next = stepsOf(
    places.map((place, at) => Number(parts[at]![3]) * length + place),
    isBackwards,
  );
  const [, , space, , end] = parts[0]!;
  return next && ((at) => nameAt(next(at) % length) + space + Math.floor(next(at) / length) + end);
}

/**
 * What comes behind some texts: the next months, quarters or weekdays, or the next numbers where the texts end with one. Nothing if
 * they go on in no even steps.
 */
export function continueTexts(texts: readonly string[], isBackwards: boolean): ((at: number) => string) | undefined {
  const named = continueNames(texts, isBackwards);
  if (named) return named;
  const [first = ""] = texts;
  const [, stem = "", digits] = /^(.*?)(\d{1,15})$/s.exec(first) ?? [];
  // Alone it is a number, such as one of a phone, and no place in a series.
  if (
    !digits ||
    (!stem && texts.length === 1) ||
    !texts.every((text) => text.startsWith(stem) && /^\d{1,15}$/.test(text.slice(stem.length)))
  )
    return;
  const next = stepsOf(
    texts.map((text) => Number(text.slice(stem.length))),
    isBackwards,
  );
  return next && ((at) => stem + `${Math.abs(next(at))}`.padStart(digits[0] === "0" ? digits.length : 0, "0"));
}

/** Goes on in the step of some numbers, round and round where they only go up to a count. */
function stepsOf(
  numbers: readonly number[],
  isBackwards: boolean,
  count?: number,
): ((at: number) => number) | undefined {
  const inRound = (number: number) => (count ? ((number % count) + count) % count : number);
  const [first = 0, second = first + (isBackwards ? -1 : 1)] = numbers;
  const at = (index: number) => inRound(first + (second - first) * index);
  return numbers.every((number, index) => at(index) === number) ? (index) => at(numbers.length + index) : undefined;
}

function inCaseOf(model: string, text: string): string {
  if (model.length > 1 && model === model.toUpperCase()) return text.toUpperCase();
  return model[0] === model[0]?.toUpperCase() ? text[0]!.toUpperCase() + text.slice(1) : text;
}
