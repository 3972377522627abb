import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { IntlMessageFormat } from "intl-messageformat";
import { getLocale, type Locale, textLocales } from "./locale.ts";

// The locale of a text is known to be valid. By default, the library checks whether number formats support it, for
// which the engine loads the data of all languages: this blocks a renderer for several frames.
IntlMessageFormat.resolveLocale = (locales) => new Intl.Locale([locales].flat()[0]!);

/**
 * The texts of one part of the program by their keys, in ICU MessageFormat: "{count, plural, one {# файл} few {# файла}
 * other {# файлов}}". At run time, a missing Kazakh text would
 * still fall back to Russian, and a missing Turkish one to English.
 */
export type Catalogue<Key extends string> = Readonly<Record<Key, { readonly [Language in Locale]: string }>>;

export type TextValues = Readonly<Record<string, string | number | Date>>;

/** The values of placeholders. The value of a tag is a function that receives the tag's content. */
export type RichValues<Element> = Readonly<
  Record<string, string | number | Date | Element | ((chunks: (string | Element)[]) => Element)>
>;

export interface Messages<Key extends string> {
  /**
   * Returns the text of a key in the current language. If there is no usable text, logs an error and returns the key.
   */
  t: ((key: Key, values?: TextValues) => string) & {
    /** For computed keys that may be missing: returns the key without logging an error. */
    withFallback(key: string, values?: TextValues): string;
  };
  /** Returns the text of a key in parts, for placeholders and tags whose values aren't strings. */
  rich<Element>(key: Key, values: RichValues<Element>): (string | Element)[];
}

/** Creates the lookup functions for a catalogue of texts. */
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
      // Uses the rules of the text's own language: a Russian fallback text has plural forms that the Kazakh rules never
      // choose.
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
