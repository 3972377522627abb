import { getLocale } from "./locale.ts";

/** How files mark the language of a text. */
export type LanguageMark = string | { readonly val?: string | undefined } | undefined;

/**
 * A text in capitals, of which Turkish gives "i" a dot. Files mark all their text with one language, whatever its script, so a
 * Cyrillic one says nothing of "i", and the user's counts.
 */
export function toCapitals(text: string, mark?: LanguageMark): string {
  const tag = typeof mark === "object" ? mark.val : mark;
  const language = !tag || /^(?:ru|kk)\b/i.test(tag) ? getLocale() : tag;
  return /^tr\b/i.test(language) ? text.toLocaleUpperCase("tr") : text.toUpperCase();
}
