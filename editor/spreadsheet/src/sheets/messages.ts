import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  sheets: { ru: "Листы", en: "Sheets", tr: "Sayfalar", kk: "Парақтар" },
  next_sheet: { ru: "Следующий лист", en: "Next sheet", tr: "Sonraki sayfa", kk: "Келесі парақ" },
  previous_sheet: { ru: "Предыдущий лист", en: "Previous sheet", tr: "Önceki sayfa", kk: "Алдыңғы парақ" },
});
