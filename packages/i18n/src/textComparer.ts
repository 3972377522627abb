/**
 * Browsers know nothing of Kazakh. They have its letters in Russian order but for these, each of which goes to the place of another
 * one.
 */
const KAZAKH_PLACES: Readonly<Record<string, string>> = {
  ...{ ё: "є", ұ: "ү", ү: "ұ", і: "ь", ь: "ҍ" },
  ...{ Ё: "Є", Ұ: "Ү", Ү: "Ұ", І: "Ь", Ь: "Ҍ" },
};

/**
 * Compares texts as a language does, the same in all processes. Most differ first in a digit or a small letter, and these need no
 * collation.
 */
export function textComparer(
  locale: string,
  sensitivity?: Intl.CollatorOptions["sensitivity"],
): (a: string, b: string) => number {
  const isKazakh = locale === "kk";
  const { compare } = new Intl.Collator(isKazakh ? "ru" : locale, { sensitivity });
  const placed = (text: string) => text.replace(/[ёұүіь]/gi, (letter) => KAZAKH_PLACES[letter]!);
  return (a, b) => {
    const end = Math.min(a.length, b.length);
    let at = 0;
    while (at < end && a.charCodeAt(at) === b.charCodeAt(at)) at++;
    const [first, second] = [a.charCodeAt(at), b.charCodeAt(at)];
    const run = runOf(first);
    if (run && run === runOf(second)) return first - second;
    return isKazakh ? compare(placed(a), placed(b)) : compare(a, b);
  };
}

/** Whether a code is from "0" to "9", from "a" to "z" or from "а" to "я": these have one order in every language here. */
function runOf(code: number): number {
  if (code >= 0x30 && code <= 0x39) return 1;
  if (code >= 0x61 && code <= 0x7a) return 2;
  return code >= 0x430 && code <= 0x44f ? 3 : 0;
}
