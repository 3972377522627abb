const ASCII = /^[\x20-\x7e]*$/;

/**
 * Makes alike what a reader takes for the same. Every character keeps its length, though "İ" grows in lower case. What is `sought` in
 * a text tells whether its "I" is a capital "i" or, as in Turkish, a capital "ı".
 */
export function foldText(text: string, ignoreCase: boolean, sought = text): string {
  if (ignoreCase && sought.includes("ı")) text = text.replaceAll("I", "ı");
  if (ASCII.test(text)) return ignoreCase ? text.toLowerCase() : text;
  const plain = text.replace(/[\u00a0\u202f]/g, " ").replace(/\u2011/g, "-");
  if (!ignoreCase) return plain;
  return plain.replace(/[\p{Lu}\p{Lt}ς]/gu, (letter) => letter.toUpperCase().toLowerCase().slice(0, letter.length));
}
