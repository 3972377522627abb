import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  cut: { ru: "Вырезать", en: "Cut", tr: "Kes", kk: "Қиып алу" },
  copy: { ru: "Копировать", en: "Copy", tr: "Kopyala", kk: "Көшіру" },
  paste: { ru: "Вставить", en: "Paste", tr: "Yapıştır", kk: "Қою" },
  paste_special: { ru: "Специальная вставка", en: "Paste special", tr: "Özel yapıştır", kk: "Арнайы қою" },
  paste_values: { ru: "Только значения", en: "Values only", tr: "Yalnızca değerler", kk: "Тек мәндер" },
  paste_formulas: { ru: "Только формулы", en: "Formulas only", tr: "Yalnızca formüller", kk: "Тек формулалар" },
  paste_styles: { ru: "Только форматы", en: "Formats only", tr: "Yalnızca biçimler", kk: "Тек пішімдер" },
});
