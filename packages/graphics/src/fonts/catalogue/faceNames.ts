const faceWords =
  /\b(?:(?:extra|ultra|semi|demi)[- ]?)?(?:thin|light|regular|medium|bold|black|heavy|condensed|cond|narrow|expanded|wide|italic|oblique)\b/gi;

/** Returns the family of a face that a document uses like a family: "Roboto" for "Roboto Condensed Medium Italic". */
export function stripFaceWords(name: string): string {
  return name.replace(faceWords, "").replace(/ +/g, " ").trim();
}

export function isNarrowName(name: string): boolean {
  return /\b(?:narrow|cond|condensed)\b/i.test(name);
}

export function isBoldName(name: string): boolean {
  return /(?:bold|black|heavy)\b/i.test(name);
}
