/*
 * Translates the command names once, when the module loads, and places them in partial actions
 * that contain no code to run. `satisfies` checks the entries against `Action` but keeps their
 * exact keys, so a misspelt property doesn't compile.
 */
import { createMessages } from "@zorvy/i18n";
import type { Action } from "../actions/Action.ts";

const { t } = createMessages({
  cut: { ru: "Вырезать", en: "Cut", tr: "Kes", kk: "Қиып алу" },
  copy: { ru: "Копировать", en: "Copy", tr: "Kopyala", kk: "Көшіру" },
  paste: { ru: "Вставить", en: "Paste", tr: "Yapıştır", kk: "Қою" },
});

/** The labels, icons and shortcuts of the clipboard commands in all editors. */
export const clipboardCommandProps = {
  cut: { label: t("cut"), icon: "cut", keys: ["Mod+KeyX", "Shift+Delete"], edits: true },
  copy: { label: t("copy"), icon: "copy", keys: ["Mod+KeyC", "Mod+Insert"] },
  paste: {
    label: t("paste"),
    icon: "paste",
    keys: ["Mod+KeyV", "Shift+Insert"],
    repeats: true,
    pastes: true,
    edits: true,
  },
} satisfies Record<string, Partial<Action>>;
