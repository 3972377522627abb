/**
 * Chromium has no Kazakh collation. The Russian one sorts Kazakh letters correctly except for these, which are replaced
 * by characters that it sorts at the right position.
 */
const KAZAKH_PLACES: Readonly<Record<string, string>> = {
  ...{ ё: "є", ұ: "ү", ү: "ұ", і: "ь", ь: "ҍ" },
  ...{ Ё: "Є", Ұ: "Ү", Ү: "Ұ", І: "Ь", Ь: "Ҍ" },
};

/**
 * Replaces the letters that browsers sort wrongly in the language `locale` by characters that they sort at the right
 * position.
 */
export function toBrowserSortKey(text: string, locale: string): string {
  return locale === "kk" ? text.replace(/[ёұүіь]/gi, (letter) => KAZAKH_PLACES[letter]!) : text;
}

/**
 * Returns a function that compares strings by the rules of a language, with the same result in all processes. Most
 * strings first differ in a digit or a lowercase letter, where comparing the codes is enough and much faster.
 */
export function createTextComparer(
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
    return compare(toBrowserSortKey(a, locale), toBrowserSortKey(b, locale));
  };
}

/**
 * Returns the number of the alphabet to which a code belongs: digits (1), "a" to "z" (2), "а" to "я" (3), or 0. Within
 * each, the order of codes is correct in all supported languages.
 */
function runOf(code: number): number {
  if (code >= 0x30 && code <= 0x39) return 1;
  if (code >= 0x61 && code <= 0x7a) return 2;
  return code >= 0x430 && code <= 0x44f ? 3 : 0;
}
