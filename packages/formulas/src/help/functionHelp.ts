import type { FunctionCategory, Parameter } from "../functions/FunctionDeclaration.ts";
import { declarationOf, functionCatalogue } from "../functions/functionCatalogue.ts";
import { functionNamed, localFunctionName, normalizeFunctionName } from "../language/functionNames.ts";
import type { HelpText } from "./HelpText.ts";
import { helpTexts } from "./helpTexts.ts";
import { parameterTexts } from "./parameterTexts.ts";

export interface ParameterHelp {
  readonly name: string;
  readonly description: string;
  readonly isOptional: boolean;
  /** Whether the parameter can be repeated, together with all others that can. */
  readonly isRepeated: boolean;
}

export interface FunctionHelpEntry {
  /** In the language in which the user has typed it. */
  readonly name: string;
  readonly category: FunctionCategory;
  readonly shortDescription: string;
  readonly params: readonly ParameterHelp[];
}

/** A possible completion for typed text. */
export interface Suggestion {
  readonly name: string;
  readonly type: "function" | "name" | "table";
  readonly description?: string;
}

/**
 * Returns the help for a function by its name in the user's language or in English. The help is in Russian for Russian
 * users, and otherwise in English.
 */
export function getFunctionHelp(typedName: string, locale: string): FunctionHelpEntry | undefined {
  const name = functionNamed(typedName, locale);
  const declaration = name && declarationOf(name);
  const [text, isOldName] = textsOf(name ?? "");
  if (!declaration || !text) return undefined;

  const isRussian = locale === "ru";
  const localName = localFunctionName(name, locale);
  // If the user has typed an English name, the names of other functions are also in English.
  const namesLocale = normalizeFunctionName(typedName) === normalizeFunctionName(localName) ? locale : "en";
  const write = (description: string) =>
    description.replace(/\{([A-Z\d.]+)\}/g, (_, other: string) => localFunctionName(other, namesLocale));
  const newName = isOldName ? `{${helpTexts[name] as string}}` : "";
  const remark = newName && (isRussian ? ` Новое имя — ${newName}.` : ` Replaced by ${newName}.`);
  const { parameters, repeated, category } = declaration;
  return {
    name: localFunctionName(name, namesLocale),
    category,
    shortDescription: write(text[isRussian ? 0 : 1] + remark),
    params: parameters.map((parameter, index) => ({
      ...describe(parameter, text, isRussian, write),
      isOptional: parameter.isOptional,
      isRepeated: index >= parameters.length - repeated,
    })),
  };
}

/** Returns all functions that begin with the typed text, and the suggestions in `others`. */
export function suggestFunctions(prefix: string, locale: string, others: readonly Suggestion[] = []): Suggestion[] {
  const typed = normalizeFunctionName(prefix);
  const functions = functionCatalogue.flatMap((english): Suggestion[] => {
    const names = [localFunctionName(english, locale), localFunctionName(english, "en")];
    const name = names.find((each) => normalizeFunctionName(each).startsWith(typed));
    if (!name) return [];
    return [{ name, type: "function", description: getFunctionHelp(names[0]!, locale)?.shortDescription }];
  });
  return [...others, ...functions].sort((first, second) => first.name.localeCompare(second.name, locale));
}

/**
 * Returns the English names of the functions whose names (translated or English) or descriptions contain the typed
 * text. Functions whose names begin with it are first.
 */
export function searchFunctions(typed: string, locale: string): string[] {
  const words = normalizeFunctionName(typed).split(/\s+/).filter(Boolean);
  const whole = words.join(" ");
  const found = functionCatalogue.flatMap((english) => {
    const localName = localFunctionName(english, locale);
    const names = [localName, localFunctionName(english, "en")].map(normalizeFunctionName);
    const purpose = words.length
      ? normalizeFunctionName(getFunctionHelp(localName, locale)?.shortDescription ?? "")
      : "";
    const rank = names.some((name) => name.startsWith(whole)) ? 0 : names.some((name) => name.includes(whole)) ? 1 : 2;
    return rank < 2 || words.every((word) => purpose.includes(word)) ? [{ english, localName, rank }] : [];
  });
  return found
    .sort((first, second) => first.rank - second.rank || first.localName.localeCompare(second.localName, locale))
    .map(({ english }) => english);
}

function textsOf(name: string): [text: HelpText | undefined, isOldName: boolean] {
  const text = helpTexts[name];
  return typeof text === "string" ? [textsOf(text)[0], true] : [text, false];
}

function describe(
  { name, kind }: Parameter,
  [, , own]: HelpText,
  isRussian: boolean,
  write: (description: string) => string,
): Pick<ParameterHelp, "name" | "description"> {
  const [russianName, ...shared] = parameterTexts[`${name}:${kind}`] ?? parameterTexts[name]!;
  return { name: isRussian ? russianName : name, description: write((own?.[name] ?? shared)[isRussian ? 0 : 1]) };
}
