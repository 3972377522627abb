import type { LanguageSources } from "./SpellcheckEngine.ts";

/** The packages read their files with Node.js, so the renderer loads the files directly. */
const addresses = import.meta.glob<string>("../../../../../node_modules/dictionary-{en,en-gb,ru}/index.{aff,dic}", {
  query: "?url&no-inline",
  import: "default",
  eager: true,
});

/** Returns the URLs of the bundled dictionaries. */
export function languageSources(): LanguageSources {
  const addressOf = (file: string) => addresses[`../../../../../node_modules/dictionary-${file}`]!;
  const filesOf = (lang: string) => ({ aff: addressOf(`${lang}/index.aff`), dic: addressOf(`${lang}/index.dic`) });
  return { en: filesOf("en"), "en-gb": filesOf("en-gb"), ru: filesOf("ru") };
}
