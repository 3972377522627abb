import { toCapitals } from "@zorvy/i18n";

/** A replacement in small letters with the capitals of the match, where that was found whatever its case. */
export function inCaseOf(match: string, text: string, language?: string): string {
  if (/\p{Lu}/u.test(text)) return text;
  if (/^\P{Ll}*\p{Lu}\P{Ll}*\p{Lu}\P{Ll}*$/u.test(match)) return toCapitals(text, language);
  const beginsWithCapital = /^\P{L}*\p{Lu}/u.test(match);
  return beginsWithCapital ? text.replace(/^[^\p{L}\p{N}]*\p{Ll}/u, (start) => toCapitals(start, language)) : text;
}
