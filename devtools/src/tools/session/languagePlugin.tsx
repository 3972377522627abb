/*
 * Shows the interface language and changes it by storing a locale and reloading the page. The
 * settings and the exposed `language.set` share `setLanguage`, so both offer to save the document
 * first.
 */
import { RadioGroup } from "@zorvy/design-system";
import { allowedLocales, getLocale, type Locale } from "@zorvy/i18n";
import { offerToSave } from "../../host/offerToSave.tsx";
import { definePlugin } from "../../host/Plugin.ts";
import { FactList } from "../../values/FactList.tsx";

const KEY = "language";
/**
 * The type requires a name for each `Locale`, so a new locale doesn't compile without one.
 */
const NAMES: Readonly<Record<Locale, string>> = { ru: "Русский", en: "English", tr: "Türkçe", kk: "Қазақша" };

/** Reloads the page in another language after the document is saved. */
async function setLanguage(locale: Locale): Promise<void> {
  // If the offer isn't accepted, neither the stored locale nor the page changes.
  if (!(await offerToSave())) return;
  try {
    localStorage.setItem(KEY, locale);
  } catch (error) {
    // Returns before the reload, which would be pointless without the stored locale. Writing can
    // throw, for instance when storage is full or blocked.
    return console.error("[devtools] unable to store the locale:", error);
  }
  location.reload();
}

export const languagePlugin = definePlugin({
  id: "core.language",
  meta: {
    title: "Language",
    description: "Переключение языка интерфейса через localStorage.language. Применяется после перезагрузки страницы.",
    order: 70,
  },
  init({ expose, addSettings }) {
    expose("language", {
      set: setLanguage,
      get current() {
        return getLocale();
      },
    });
    // Read once, as the plugin starts. Without the `ui` parameter, the section about it is left
    // out.
    const fromAddress = new URLSearchParams(location.search).get("ui");
    addSettings(() => (
      <>
        <RadioGroup
          label="Locale"
          view="segments"
          items={allowedLocales.map((locale) => ({ itemKey: locale, label: NAMES[locale] }))}
          selectedKey={getLocale()}
          onChange={(locale) => void setLanguage(locale)}
        />
        {fromAddress && (
          <>
            <h3>Stowly locale</h3>
            <FactList
              facts={{
                "?ui= in URL": `«${fromAddress}» is the Stowly locale; it applies only while localStorage.language is unset (currently ${readStored()}), because localStorage takes priority`,
              }}
            />
          </>
        )}
      </>
    ));
  },
});

/**
 * Reading can throw as well if storage is blocked. The settings then still render and show "not
 * set".
 */
function readStored(): string {
  try {
    return localStorage.getItem(KEY) ?? "not set";
  } catch {
    return "not set";
  }
}
