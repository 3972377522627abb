const ASCII = /^[\x20-\x7e]*$/;

/** Makes alike what a reader takes for the same. Every character keeps its length, though "İ" grows in lower case. */
export function foldText(text: string, ignoreCase: boolean): string {
  if (ASCII.test(text)) return ignoreCase ? text.toLowerCase() : text;
  const plain = text.replace(/[\u00a0\u202f]/g, " ").replace(/\u2011/g, "-");
  if (!ignoreCase) return plain;
  return plain.replace(/[\p{Lu}\p{Lt}ς]/gu, (letter) => letter.toUpperCase().toLowerCase().slice(0, letter.length));
}
