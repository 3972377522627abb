/**
 * Browsers know nothing of Kazakh. They have its letters in Russian order but for these, each of which goes to the
 * place of another one.
 */
const KAZAKH_PLACES: Readonly<Record<string, string>> = {
  ...{ ё: "є", ұ: "ү", ү: "ұ", і: "ь", ь: "ҍ" },
  ...{ Ё: "Є", Ұ: "Ү", Ү: "Ұ", І: "Ь", Ь: "Ҍ" },
};

/** A text with the letters whose places in the order of browsers its own have in the alphabet of a language. */
export function inBrowserOrder(text: string, locale: string): string {
  return locale === "kk" ? text.replace(/[ёұүіь]/gi, (letter) => KAZAKH_PLACES[letter]!) : text;
}

/**
 * Compares texts as a language does, the same in all processes. Most differ first in a digit or a small letter, and
 * these need no collation.
 */
export function textComparer(
  locale: string,
  sensitivity?: Intl.CollatorOptions["sensitivity"],
): (a: string, b: string) => number {
  const { compare } = new Intl.Collator(locale === "kk" ? "ru" : locale, { sensitivity });
  return (a, b) => {
    const end = Math.min(a.length, b.length);
    let at = 0;
    while (at < end && a.charCodeAt(at) === b.charCodeAt(at)) at++;
    const [first, second] = [a.charCodeAt(at), b.charCodeAt(at)];
    const run = runOf(first);
    if (run && run === runOf(second)) return first - second;
    return compare(inBrowserOrder(a, locale), inBrowserOrder(b, locale));
  };
}

/**
 * Whether a code is from "0" to "9", from "a" to "z" or from "а" to "я": these have one order in every language here.
 */
function runOf(code: number): number {
  if (code >= 0x30 && code <= 0x39) return 1;
  if (code >= 0x61 && code <= 0x7a) return 2;
  return code >= 0x430 && code <= 0x44f ? 3 : 0;
}
