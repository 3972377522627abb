import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { IntlMessageFormat } from "intl-messageformat";
import { getLocale, type Locale, textLocales } from "./locale.ts";

// A text's language is known. The library would look whether there are numbers for it, for which the engine opens the
// data of all its languages: that holds a page for several frames.
IntlMessageFormat.resolveLocale = (locales) => new Intl.Locale([locales].flat()[0]!);

/**
 * The texts of one part of the program by their keys, in ICU MessageFormat: "{count, plural, one {# файл} few {# файла}
 * other {# файлов}}". A missing Kazakh text is shown in Russian, and a missing Turkish one in English.
 */
export type Catalogue<Key extends string> = Readonly<Record<Key, { readonly [Language in Locale]?: string | null }>>;

export type TextValues = Readonly<Record<string, string | number | Date>>;

/** What stands for a placeholder or, as a function of what it encloses, for a tag. */
export type RichValues<Element> = Readonly<
  Record<string, string | number | Date | Element | ((chunks: (string | Element)[]) => Element)>
>;

export interface Messages<Key extends string> {
  /** The text of a key in the current language. A key without a usable text is shown itself, and logged. */
  t: ((key: Key, values?: TextValues) => string) & {
    /** For a key that was put together and may be missing: that one is shown itself too, but is no fault. */
    withFallback(key: string, values?: TextValues): string;
  };
  /** The text of a key in pieces, for placeholders or tags that something other than text stands for. */
  rich<Element>(key: Key, values: RichValues<Element>): (string | Element)[];
}

/** Declares texts beside the code that shows them. */
export function createMessages<Key extends string>(catalogue: Catalogue<Key>): Messages<Key> {
  const formats = new Map<string, IntlMessageFormat>();

  const localeOf = (key: Key) => textLocales[getLocale()].find((locale) => catalogue[key]?.[locale] != null);

  const format = (key: Key, values?: RichValues<any>): unknown => {
    const locale = localeOf(key);
    if (!locale) return complain(key, new VError(`i18n: отсутствует ключ «${key}»`));
    const text = catalogue[key][locale]!;
    if (!/[{<']/.test(text)) return text;
    const name = `${locale}:${key}`;
    try {
      let message = formats.get(name);
      // The rules of the text's own language: a Russian text has plural forms that the Kazakh rules never choose.
      if (!message) formats.set(name, (message = new IntlMessageFormat(text, locale)));
      return message.format(values);
    } catch (error) {
      return complain(key, new VError(`i18n: не удалось отформатировать ключ «${key}»`, { cause: error }));
    }
  };

  const t = (key: Key, values?: TextValues) => String(format(key, values));
  const withFallback = (key: string, values?: TextValues) => (localeOf(key as Key) ? t(key as Key, values) : key);

  return {
    t: Object.assign(t, { withFallback }),
    rich: (key, values) => [format(key, values)].flat() as any[],
  };
}

function complain(key: string, error: VError): string {
  logger.error("i18n message format error", "ui", { error });
  return key;
}
