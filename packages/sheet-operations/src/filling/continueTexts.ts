import { getLocaleDateNames } from "@zorvy/formulas";
import { foldCase } from "@zorvy/i18n";

const LANGUAGES = ["ru", "en", "tr", "kk"];
/** Common Russian abbreviations of months, which differ from those of `Intl`. */
const RUSSIAN_MONTHS = "янв. февр. март апр. май июнь июль авг. сент. окт. нояб. дек.".split(" ");
/** Matches the text around the number of a quarter. */
const QUARTER = /^(-й|-ші)?[^\p{L}\p{N}]*(квартал|кв|quarter|qtr|q|çeyrek|тоқсан)[^\p{L}\p{N}]*$/iu;
const YEAR = /^(.*\S)(\s+)(\d{4})(\s*(?:г|год|ж|жыл)?\.?)$/iu;

/** Names that repeat in a cycle, such as weekdays. */
interface Names {
  readonly names: readonly string[];
  /** The same names in lowercase. */
  readonly known: readonly string[];
  readonly language: string;
}

const namesByLanguage = new Map<string, readonly Names[]>();

/**
 * Returns the names of months and weekdays in a language, in full and abbreviated. Cached, because long columns need
 * them for each row.
 */
function namesIn(language: string): readonly Names[] {
  const names = namesByLanguage.get(language) ?? listNames(language);
  namesByLanguage.set(language, names);
  return names;
}

function listNames(language: string): readonly Names[] {
  const { months, daysOfWeek } = getLocaleDateNames(language);
  const lists = [months.fullFirst, months.short, daysOfWeek.full, daysOfWeek.short];
  if (language === "ru")
    lists.push(
      RUSSIAN_MONTHS,
      RUSSIAN_MONTHS.map((name) => name.replace(".", "")),
    );
  return lists.map((list) => {
    const names = list.map((name) => foldCase(name, language));
    return { names, known: names, language };
  });
}

/** Returns the names of all four quarters in the form that `text` uses for one of them: "1 квартал", "IV кв.", "Q2". */
function quartersLike(text: string): readonly string[] | undefined {
  const [, before = "", number = "", after = ""] =
    /^(\P{N}*?)([1-4]|(?<!\p{L})(?:I{1,3}|IV)(?!\p{L}))(\P{N}*)$/u.exec(text) ?? [];
  if (!QUARTER.test(after + before)) return undefined;
  const numbers = /\d/.test(number) ? ["1", "2", "3", "4"] : ["I", "II", "III", "IV"];
  return numbers.map((other) => before + other + after);
}

/** Continues a series of cyclic names, and increments the year after them if there is one. */
function continueNames(
  texts: readonly string[],
  isBackwards: boolean,
  locale: string,
): ((at: number) => string) | undefined {
  const parts = texts.map((text) => YEAR.exec(text));
  const bodies = parts.every((part) => part) ? parts.map((part) => part![1]!) : texts;
  const [first = ""] = bodies;
  const placesIn = ({ known, language }: Names) => bodies.map((body) => known.indexOf(foldCase(body, language)));
  // The user's language comes first, because some abbreviations mean different days or months in other languages.
  const lists = [locale, ...LANGUAGES].flatMap(namesIn);
  const quarters = quartersLike(first) ?? [];
  lists.push({ names: quarters, known: quarters.map((name) => foldCase(name, locale)), language: locale });
  const found = lists.find((list) => !placesIn(list).includes(-1));
  if (!found) return undefined;
  const { length } = found.names;
  const places = placesIn(found);
  const nameAt = (place: number) => withCaseOf(first, found.names[place]!, found.language);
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
 * Returns a function for the strings that continue a series: the next months, quarters or weekdays, or the next numbers
 * at the end of the strings. Returns `undefined` if the steps aren't equal.
 */
export function continueTexts(
  texts: readonly string[],
  isBackwards: boolean,
  locale: string,
): ((at: number) => string) | undefined {
  const named = continueNames(texts, isBackwards, locale);
  if (named) return named;
  const [first = ""] = texts;
  const [, stem = "", digits] = /^(.*?)(\d{1,15})$/s.exec(first) ?? [];
  // Digits alone are a number, for example of a phone, and not a series.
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

/** Continues numbers with equal steps. With `count`, they start again at 0 when they reach it. */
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

function withCaseOf(model: string, text: string, language: string): string {
  const capitals = text.toLocaleUpperCase(language);
  if (model.length > 1 && model === model.toLocaleUpperCase(language)) return capitals;
  return model[0] === model[0]?.toLocaleUpperCase(language) ? capitals[0] + text.slice(1) : text;
}
