import { clamp } from "@zorvy/utils";

/** Font weights by their CSS names. */
export const weightKeywords = {
  thin: 100,
  extralight: 200,
  light: 300,
  normal: 400,
  medium: 500,
  semibold: 600,
  bold: 700,
  extrabold: 800,
  black: 900,
} as const;

/** Width classes of the OpenType format, by their CSS names. */
export const stretchKeywords = {
  "ultra-condensed": 1,
  "extra-condensed": 2,
  condensed: 3,
  "semi-condensed": 4,
  normal: 5,
  "semi-expanded": 6,
  expanded: 7,
  "extra-expanded": 8,
  "ultra-expanded": 9,
} as const;

export type WeightKeyword = keyof typeof weightKeywords;
export type StretchKeyword = keyof typeof stretchKeywords;

/** If several alternatives match at the same position, the first one is used. */
const weightWords = /thin|extralight|light|medium|semibold|bold|extrabold|black|heavy/gi;
const stretchWords =
  /ultra-condensed|extra-condensed|condensed|semi-condensed|wide|narrow|cond|semi-expanded|expanded|extra-expanded|ultra-expanded/gi;
const otherNames: Readonly<Record<string, string>> = {
  heavy: "extrabold",
  wide: "expanded",
  narrow: "condensed",
  cond: "condensed",
};

/** Returns the weight of a keyword, or the normal weight for an unknown one. */
export function weightOf(keyword: string): number {
  return Object.hasOwn(weightKeywords, keyword) ? weightKeywords[keyword as WeightKeyword] : weightKeywords.normal;
}

/** Rounds to a multiple of 100, for which there is a name. */
export function roundWeight(weight: number): number {
  return clamp(Math.round(weight / 100) * 100, 100, 900);
}

export function weightKeywordOf(weight: number): WeightKeyword {
  const rounded = roundWeight(weight);
  const keywords = Object.keys(weightKeywords) as WeightKeyword[];
  return keywords.find((keyword) => weightKeywords[keyword] === rounded) ?? "normal";
}

/** Returns the weight in the name of a face, such as "Roboto Heavy". */
export function weightFromName(name: string): number | undefined {
  const keyword = firstWord(name, weightWords);
  return keyword === undefined ? undefined : weightOf(keyword);
}

/** Returns the width in the name of a face, such as "PT Sans Narrow". */
export function stretchFromName(name: string): StretchKeyword | undefined {
  return firstWord(name, stretchWords) as StretchKeyword | undefined;
}

export function stripWeightKeywords(name: string): string {
  return name.replace(weightWords, "").trim();
}

export function stripStretchKeywords(name: string): string {
  return name.replace(stretchWords, "").trim();
}

export function stripItalic(name: string): string {
  return name.replace(/italic/gi, "").trim();
}

function firstWord(name: string, words: RegExp): string | undefined {
  const word = name.match(words)?.[0].toLowerCase();
  return word && (otherNames[word] ?? word);
}
