const weights = /thin|extralight|light|medium|semibold|extrabold|bold|black|heavy/gi;
const widths =
  /ultra-condensed|extra-condensed|semi-condensed|condensed|wide|narrow|cond|semi-expanded|extra-expanded|ultra-expanded|expanded/gi;
const slants = /italic|oblique/gi;

/** The family of a face that a document names as if it were one: "Roboto" of "Roboto Condensed Medium Italic". */
export function withoutFaceWords(name: string): string {
  const rest = name.replace(weights, "").replace(widths, "").replace(slants, "");
  return rest.replace(/ +/g, " ").trim();
}

export function isNarrowName(name: string): boolean {
  return /narrow|cond/i.test(name);
}

export function isBoldName(name: string): boolean {
  return /semibold|bold|black|heavy/i.test(name);
}
