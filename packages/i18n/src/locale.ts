/** The languages of the interface. */
export const allowedLocales = ["ru", "en", "tr", "kk"] as const;
export type Locale = (typeof allowedLocales)[number];

const DEFAULT_LOCALE: Locale = "ru";

/** Where a text is looked up, in this order. */
export const textLocales: Readonly<Record<Locale, readonly Locale[]>> = {
  ru: ["ru", "en"],
  en: ["en", "ru"],
  tr: ["tr", "en", "ru"],
  kk: ["kk", "ru", "en"],
};

let current = detectLocale() ?? DEFAULT_LOCALE;

/** The language of this process's texts. */
export function getLocale(): Locale {
  return current;
}

export function setLocale(locale: Locale): void {
  current = locale;
}

/** The interface language for a language tag, as "ru" for "ru-RU". Russian stands for the languages that it lacks. */
export function resolveLocale(tag: string | undefined): Locale {
  return normalizeLocale(tag) ?? DEFAULT_LOCALE;
}

/** A page speaks the language that its user chose, or else the one of the process that opened it, as other processes do. */
function detectLocale(): Locale | undefined {
  return (
    normalizeLocale(readPage(() => localStorage.getItem("language"))) ??
    normalizeLocale(readPage(() => new URLSearchParams(location.search).get("ui"))) ??
    normalizeLocale((globalThis as { process?: NodeJS.Process }).process?.env?.ZORVY_LANGUAGE)
  );
}

function normalizeLocale(tag: string | undefined): Locale | undefined {
  if (!tag) return;
  try {
    const { language } = new Intl.Locale(tag);
    return allowedLocales.find((locale) => locale === language);
  } catch {
    // Not a language tag.
  }
}

/** Processes other than pages have neither storage nor address, and some frames may not read theirs. */
function readPage(read: () => string | null): string | undefined {
  try {
    return read() ?? undefined;
  } catch {
    return undefined;
  }
}
