const ASCII = /^[\x20-\x7e]*$/;

/** Each is the same letter as its neighbours in another case: "I" is a capital "i" and, in Turkish, a capital "ı". */
const I_LETTERS = "ıIiİ";

/**
 * Makes alike what a reader takes for the same. Every character keeps its length, though "İ" grows in lower case. Without regard to
 * case all kinds of "i" become one, and `hasSameI` tells them apart.
 */
export function foldText(text: string, ignoreCase: boolean): string {
  if (ASCII.test(text)) return ignoreCase ? text.toLowerCase() : text;
  const plain = text.replace(/[\u00a0\u202f]/g, " ").replace(/\u2011/g, "-");
  if (!ignoreCase) return plain;
  return plain.replace(/[\p{Lu}\p{Lt}ςı]/gu, (letter) => letter.toUpperCase().toLowerCase().slice(0, letter.length));
}

/** Whether what is sought stands at a place of a text that is equal to it there but for the kinds of "i": "ı" is never "i". */
export function hasSameI(text: string, sought: string, place = 0): boolean {
  for (let at = 0; at < sought.length; at++) {
    if (Math.abs(I_LETTERS.indexOf(sought[at]!) - I_LETTERS.indexOf(text[place + at]!)) > 1) return false;
  }
  return true;
}

/** The source of a regular expression for texts in any case. It does without the flag "i", which knows one pair of "i" only. */
export function inAnyCase(source: string): string {
  return source.replace(/\p{L}/gu, (letter) => {
    const at = I_LETTERS.indexOf(letter);
    if (at >= 0) return `[${I_LETTERS.slice(Math.max(at - 1, 0), at + 2)}]`;
    return `(?:${letter.toLowerCase()}|${letter.toUpperCase()})`;
  });
}
