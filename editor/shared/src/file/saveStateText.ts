import { createMessages } from "@zorvy/i18n";

/** The labels of the save states. */
export const { t: saveStateText } = createMessages({
  saved: { ru: "Сохранено", en: "Saved", tr: "Kaydedildi", kk: "Сақталды" },
  changed: { ru: "Изменено", en: "Changed", tr: "Değiştirildi", kk: "Өзгертілді" },
  saving: { ru: "Сохранение…", en: "Saving…", tr: "Kaydediliyor…", kk: "Сақталуда…" },
  failed: { ru: "Не сохранено", en: "Not saved", tr: "Kaydedilmedi", kk: "Сақталмады" },
});
