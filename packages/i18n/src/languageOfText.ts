import { getLocale } from "./locale.ts";

/** How files mark the language of a text. */
export type LanguageMark = string | { readonly val?: string | undefined } | undefined;

const locales = new Map<string, Intl.Locale | undefined>();

/**
 * The language of a text in Latin ("Latn") or Cyrillic ("Cyrl") letters, such as "tr", where it is known. Files mark
 * all their text with one language, whatever its script, so the mark of another script says nothing, and the user's
 * counts.
 */
export function languageOfText(script: "Latn" | "Cyrl", mark?: LanguageMark): string | undefined {
  const tag = typeof mark === "object" ? mark.val : mark;
  const marked = localeOf(tag || getLocale());
  const locale = marked && marked.script !== script ? localeOf(getLocale()) : marked;
  return locale?.script === script ? locale.language : undefined;
}

/** Whether a text is marked as the English of another country than the United States. */
export function isBritish(mark: LanguageMark): boolean {
  const tag = typeof mark === "object" ? mark.val : mark;
  const locale = tag ? localeOf(tag) : undefined;
  return locale?.language === "en" && locale.region !== "US";
}

/** Nothing for a tag that names no language, as "x-none". */
function localeOf(tag: string): Intl.Locale | undefined {
  if (!locales.has(tag)) locales.set(tag, readLocale(tag));
  return locales.get(tag);
}

function readLocale(tag: string): Intl.Locale | undefined {
  try {
    return new Intl.Locale(tag).maximize();
  } catch {
    return undefined;
  }
}
