import { createMessages } from "@zorvy/i18n";
import { splitExtension } from "@zorvy/utils";

const { t } = createMessages({ edited: { ru: "Изменено", en: "Changed", tr: "Değiştirildi", kk: "Өзгертілген" } });

/** What a window is called while it shows this file. */
export function windowTitle(filename: string, isDirty: boolean): string {
  const { stem } = splitExtension(filename);
  return isDirty ? `${stem} (${t("edited")})` : stem;
}
