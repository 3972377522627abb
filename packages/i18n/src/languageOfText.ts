import { getLocale } from "./locale.ts";

/** The language attribute of text in a file. */
export type LanguageMark = string | { readonly val?: string | undefined } | undefined;

const locales = new Map<string, Intl.Locale | undefined>();

/**
 * Returns the language of Latin ("Latn") or Cyrillic ("Cyrl") text, such as "tr", or `undefined` if it is unknown.
 * Files often mark all their text with one language. If that has another script, the language of the interface is used.
 */
export function languageOfText(script: "Latn" | "Cyrl", mark?: LanguageMark): string | undefined {
  const tag = typeof mark === "object" ? mark.val : mark;
  const marked = localeOf(tag || getLocale());
  const locale = marked && marked.script !== script ? localeOf(getLocale()) : marked;
  return locale?.script === script ? locale.language : undefined;
}

/** Whether text is marked as English of a country other than the United States. */
export function isBritish(mark: LanguageMark): boolean {
  const tag = typeof mark === "object" ? mark.val : mark;
  const locale = tag ? localeOf(tag) : undefined;
  return locale?.language === "en" && locale.region !== "US";
}

/** Returns `undefined` for a tag that is no language, such as "x-none". */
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
