import { createMessages } from "@zorvy/i18n";

/** Texts that several components share. */
export const { t } = createMessages({
  close: { ru: "Закрыть", en: "Close", tr: "Kapat", kk: "Жабу" },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  next: { ru: "Далее", en: "Next", tr: "İleri", kk: "Келесі" },
  understood: { ru: "Понятно", en: "Got it", tr: "Anladım", kk: "Түсінікті" },
  back: { ru: "Назад", en: "Back", tr: "Geri", kk: "Артқа" },
  save: { ru: "Сохранить", en: "Save", tr: "Kaydet", kk: "Сақтау" },
  apply: { ru: "Применить", en: "Apply", tr: "Uygula", kk: "Қолдану" },
  options: { ru: "{label}: варианты", en: "{label}: options", tr: "{label}: seçenekler", kk: "{label}: нұсқалар" },
});
