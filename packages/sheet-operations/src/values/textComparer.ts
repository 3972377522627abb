/** Compares texts as a language does. Most differ first in a digit or a small letter, and these need no collation. */
export function textComparer(locale: string): (a: string, b: string) => number {
  const { compare } = new Intl.Collator(locale);
  return (a, b) => {
    const end = Math.min(a.length, b.length);
    let at = 0;
    while (at < end && a.charCodeAt(at) === b.charCodeAt(at)) at++;
    const [first, second] = [a.charCodeAt(at), b.charCodeAt(at)];
    const run = runOf(first);
    return run && run === runOf(second) ? first - second : compare(a, b);
  };
}

/** Whether a code is from "0" to "9", from "a" to "z" or from "а" to "я": these have one order in every language here. */
function runOf(code: number): number {
  if (code >= 0x30 && code <= 0x39) return 1;
  if (code >= 0x61 && code <= 0x7a) return 2;
  return code >= 0x430 && code <= 0x44f ? 3 : 0;
}
