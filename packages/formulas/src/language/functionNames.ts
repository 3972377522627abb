import { declarationOf, functionCatalogue } from "../functions/functionCatalogue.ts";
import { russianFunctionNames } from "./russianFunctionNames.ts";

/** The stored name of the function that is displayed as AI. */
export const AI_FUNCTION = "ELVANIPRO";

/** Alternative names of functions. */
const OTHER_NAMES: Readonly<Record<string, string>> = {
  AI: AI_FUNCTION,
  ЭЛВАНИПРО: AI_FUNCTION,
  ЕСЛИМН: "IFS",
  СЛУЧМАССИВ: "RANDARRAY",
};

/**
 * Returns a function's name in a form for comparisons. The Latin and Cyrillic X look the same, and "Ё" is usually typed
 * as "Е".
 */
export const normalizeFunctionName = (name: string) => name.toUpperCase().replaceAll("Ё", "Е").replaceAll("Х", "X");

let russianNames: ReadonlyMap<string, string> | undefined;

/** Returns the name of a function in a language. */
export function localFunctionName(name: string, locale: string): string {
  if (name === AI_FUNCTION) return "AI";
  return (locale === "ru" && russianFunctionNames[name]) || name;
}

/** Returns the English name of a function, given by any of its names in a language or in English, or `undefined`. */
export function functionNamed(text: string, locale: string): string | undefined {
  const name = normalizeFunctionName(text);
  const known = declarationOf(name)?.name ?? OTHER_NAMES[name];
  if (known || locale !== "ru") return known;
  russianNames ??= new Map(
    functionCatalogue.map((each) => [normalizeFunctionName(localFunctionName(each, "ru")), each]),
  );
  return russianNames.get(name);
}
