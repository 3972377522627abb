import { getLocaleDateNames } from "@zorvy/formulas";
import { foldCase } from "@zorvy/i18n";

const LANGUAGES = ["ru", "en", "tr", "kk"];
/** The forms of the standard, against those that are mostly written. */
const RUSSIAN_MONTHS = "янв. февр. март апр. май июнь июль авг. сент. окт. нояб. дек.".split(" ");
/** What stands around the number of a quarter. */
const QUARTER = /^(-й|-ші)?[^\p{L}\p{N}]*(квартал|кв|quarter|qtr|q|çeyrek|тоқсан)[^\p{L}\p{N}]*$/iu;
const YEAR = /^(.*\S)(\s+)(\d{4})(\s*(?:г|год|ж|жыл)?\.?)$/iu;

/** Names that come round again. */
interface Names {
  readonly names: readonly string[];
  /** The same in small letters. */
  readonly known: readonly string[];
  readonly language: string;
}

const namesByLanguage = new Map<string, readonly Names[]>();

/** What a language calls months and weekdays, in full and short. Long columns ask for it in each row. */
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

/** The four quarters as a text names one of them: "1 квартал", "IV кв.", "Q2". */
function quartersLike(text: string): readonly string[] | undefined {
  const [, before = "", number = "", after = ""] =
    /^(\P{N}*?)([1-4]|(?<!\p{L})(?:I{1,3}|IV)(?!\p{L}))(\P{N}*)$/u.exec(text) ?? [];
  if (!QUARTER.test(after + before)) return undefined;
  const numbers = /\d/.test(number) ? ["1", "2", "3", "4"] : ["I", "II", "III", "IV"];
  return numbers.map((other) => before + other + after);
}

/** Goes on with names that come round again, and with the year behind them if there is one. */
function continueNames(
  texts: readonly string[],
  isBackwards: boolean,
  locale: string,
): ((at: number) => string) | undefined {
  const parts = texts.map((text) => YEAR.exec(text));
  const bodies = parts.every((part) => part) ? parts.map((part) => part![1]!) : texts;
  const [first = ""] = bodies;
  const placesIn = ({ known, language }: Names) => bodies.map((body) => known.indexOf(foldCase(body, language)));
  // Some short names stand for other days or months in another language.
  const lists = [locale, ...LANGUAGES].flatMap(namesIn);
  const quarters = quartersLike(first) ?? [];
  lists.push({ names: quarters, known: quarters.map((name) => foldCase(name, locale)), language: locale });
  const found = lists.find((list) => !placesIn(list).includes(-1));
  if (!found) return undefined;
  const { length } = found.names;
  const places = placesIn(found);
  const nameAt = (place: number) => inCaseOf(first, found.names[place]!, found.language);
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
 * What comes behind some texts: the next months, quarters or weekdays, or the next numbers where the texts end with
 * one. Nothing if they go on in no even steps.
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

function inCaseOf(model: string, text: string, language: string): string {
  const capitals = text.toLocaleUpperCase(language);
  if (model.length > 1 && model === model.toLocaleUpperCase(language)) return capitals;
  return model[0] === model[0]?.toLocaleUpperCase(language) ? capitals[0] + text.slice(1) : text;
}
