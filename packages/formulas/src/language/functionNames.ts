import { declarationOf, functionCatalogue } from "../functions/functionCatalogue.ts";
import { russianFunctionNames } from "./russianFunctionNames.ts";

/** What formulas hold for the function that every user calls AI. */
export const AI_FUNCTION = "ELVANIPRO";

/** Other names that users know a function by. */
const OTHER_NAMES: Readonly<Record<string, string>> = {
  AI: AI_FUNCTION,
  ЭЛВАНИПРО: AI_FUNCTION,
  ЕСЛИМН: "IFS",
  СЛУЧМАССИВ: "RANDARRAY",
};

/** A function's name for comparing it with what a user types. Nobody tells the two X apart, and few type "Ё". */
export const plainFunctionName = (name: string) => name.toUpperCase().replaceAll("Ё", "Е").replaceAll("Х", "X");

let russianNames: ReadonlyMap<string, string> | undefined;

/** What a user of a language calls a function. */
export function localFunctionName(name: string, locale: string): string {
  if (name === AI_FUNCTION) return "AI";
  return (locale === "ru" && russianFunctionNames[name]) || name;
}

/** The English name of a function that a user calls by that, by its own name in his language, or by another one. */
export function functionNamed(text: string, locale: string): string | undefined {
  const name = plainFunctionName(text);
  const known = declarationOf(name)?.name ?? OTHER_NAMES[name];
  if (known || locale !== "ru") return known;
  russianNames ??= new Map(functionCatalogue.map((each) => [plainFunctionName(localFunctionName(each, "ru")), each]));
  return russianNames.get(name);
}
