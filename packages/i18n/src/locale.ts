export const allowedLocales = ["ru", "en", "tr", "kk"] as const;
export type Locale = (typeof allowedLocales)[number];

const DEFAULT_LOCALE: Locale = "ru";

/** The languages in which a text is looked up for each interface language, in this order. */
export const textLocales: Readonly<Record<Locale, readonly Locale[]>> = {
  ru: ["ru", "en"],
  en: ["en", "ru"],
  tr: ["tr", "en", "ru"],
  kk: ["kk", "ru", "en"],
};

let current = detectLocale() ?? DEFAULT_LOCALE;
let region = regionOf(givenTag());

/** Returns the interface language of this process. */
export function getLocale(): Locale {
  return current;
}

/** Sets the interface language from a tag with or without the user's region: "en", "en-GB". */
export function setLocale(tag: string): void {
  current = resolveLocale(tag);
  region = regionOf(tag);
}

/**
 * Returns the user's language and region, in the form that `setLocale` accepts, for the renderers and processes that
 * this process starts.
 */
export function localeTag(): string {
  return region ? `${current}-${region}` : current;
}

/**
 * Returns the locale for formatting dates. British English is used for every English-speaking region that writes the
 * day before the month.
 */
export function dateLocale(locale: string = current): string {
  return locale === "en" && region && region !== "US" ? "en-GB" : locale;
}

/** Returns the interface language for a language tag, such as "ru" for "ru-RU". Unsupported languages give Russian. */
export function resolveLocale(tag: string | undefined): Locale {
  return normalizeLocale(tag) ?? DEFAULT_LOCALE;
}

/**
 * Returns the language that the user has chosen in this renderer, or else the one that the parent process has passed
 * on.
 */
function detectLocale(): Locale | undefined {
  return normalizeLocale(readPage(() => localStorage.getItem("language"))) ?? normalizeLocale(givenTag());
}

/** The language tag that was passed by the process that opened this one. */
function givenTag(): string | undefined {
  return (
    readPage(() => new URLSearchParams(location.search).get("ui")) ??
    (globalThis as { process?: NodeJS.Process }).process?.env?.ZORVY_LANGUAGE
  );
}

function regionOf(tag: string | undefined): string | undefined {
  return /-([A-Z]{2})$/.exec(tag ?? "")?.[1];
}

function normalizeLocale(tag: string | undefined): Locale | undefined {
  if (!tag) return;
  try {
    const { language } = new Intl.Locale(tag);
    return allowedLocales.find((locale) => locale === language);
  } catch {
    // Not a valid language tag.
  }
}

/**
 * Reads a value that only renderers have. Returns `undefined` in other processes, and in frames without access to it.
 */
function readPage(read: () => string | null): string | undefined {
  try {
    return read() ?? undefined;
  } catch {
    return undefined;
  }
}
