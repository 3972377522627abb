const LANGUAGES = ["ru", "en", "tr", "kk"];
/** A Monday in January. */
const START = Date.UTC(2024, 0, 1);

let lists: readonly (readonly string[])[] | undefined;

/** The names of months and weekdays, in full and short, in all languages of the program. */
function namesInOrder(): readonly (readonly string[])[] {
  const list = (count: number, dateOf: (at: number) => number, options: Intl.DateTimeFormatOptions) =>
    LANGUAGES.map((language) => {
      const format = new Intl.DateTimeFormat(language, { ...options, timeZone: "UTC" });
      return Array.from({ length: count }, (_, at) => format.format(dateOf(at)).toLowerCase());
    });
  return (["long", "short"] as const).flatMap((length) => [
    ...list(12, (at) => Date.UTC(2024, at, 1), { month: length }),
    ...list(7, (at) => START + at * 86_400_000, { weekday: length }),
  ]);
}

/**
 * What comes behind some texts: the next months or weekdays, or the next numbers where the texts end with one. Nothing if they go
 * on in no even steps.
 */
export function continueTexts(texts: readonly string[], isBackwards: boolean): ((at: number) => string) | undefined {
  const [first = ""] = texts;
  lists ??= namesInOrder();
  const names = lists.find((list) => texts.every((text) => list.includes(text.toLowerCase())));
  if (names) {
    const next = stepsOf(
      texts.map((text) => names.indexOf(text.toLowerCase())),
      isBackwards,
      names.length,
    );
    return next && ((at) => inCaseOf(first, names[next(at)]!));
  }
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
