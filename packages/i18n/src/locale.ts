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
let region = regionOf(givenTag());

/** The language of this process's texts. */
export function getLocale(): Locale {
  return current;
}

/** Takes a language, with or without the user's region: "en", "en-GB". */
export function setLocale(tag: string): void {
  current = resolveLocale(tag);
  region = regionOf(tag);
}

/**
 * The language and the region of the user, as `setLocale` takes them in the pages and processes that this one opens.
 */
export function localeTag(): string {
  return region ? `${current}-${region}` : current;
}

/** By whose rules dates are written. British English stands for every region that puts the day before the month. */
export function dateLocale(locale: string = current): string {
  return locale === "en" && region && region !== "US" ? "en-GB" : locale;
}

/** The interface language for a language tag, as "ru" for "ru-RU". Russian stands for the languages that it lacks. */
export function resolveLocale(tag: string | undefined): Locale {
  return normalizeLocale(tag) ?? DEFAULT_LOCALE;
}

/**
 * A page speaks the language that its user chose, or else the one of the process that opened it, as other processes do.
 */
function detectLocale(): Locale | undefined {
  return normalizeLocale(readPage(() => localStorage.getItem("language"))) ?? normalizeLocale(givenTag());
}

/** What the process that opened this one says. */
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
