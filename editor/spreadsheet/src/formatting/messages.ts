/*
 * Holds formatting labels in Russian, English, Turkish and Kazakh and exports the lookup t for
 * them. Many actions call t while their module loads and keep the result as their label, so those
 * labels reflect the language at that time.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The text for merge serves as the label of two actions and as the submit button of the merge
 * dialog, so it must suit all three.
 */
export const { t } = createMessages({
  bold: { ru: "Полужирный", en: "Bold", tr: "Kalın", kk: "Жартылай қалың" },
  italic: { ru: "Курсив", en: "Italic", tr: "İtalik", kk: "Көлбеу" },
  underline: { ru: "Подчёркнутый", en: "Underline", tr: "Altı çizili", kk: "Асты сызылған" },
  strike: { ru: "Зачёркнутый", en: "Strikethrough", tr: "Üstü çizili", kk: "Сызылған" },
  align_left: { ru: "По левому краю", en: "Align left", tr: "Sola hizala", kk: "Сол жаққа туралау" },
  align_center: { ru: "По центру", en: "Centre", tr: "Ortala", kk: "Ортаға туралау" },
  align_right: { ru: "По правому краю", en: "Align right", tr: "Sağa hizala", kk: "Оң жаққа туралау" },
  align_top: { ru: "По верхнему краю", en: "Align to the top", tr: "Üste hizala", kk: "Жоғарыға туралау" },
  align_middle: { ru: "Посередине", en: "Align to the middle", tr: "Dikey ortala", kk: "Ортасына туралау" },
  align_bottom: { ru: "По нижнему краю", en: "Align to the bottom", tr: "Alta hizala", kk: "Төменге туралау" },
  wrap: { ru: "Переносить текст", en: "Wrap text", tr: "Metni kaydır", kk: "Мәтінді тасымалдау" },
  merge: { ru: "Объединить ячейки", en: "Merge cells", tr: "Hücreleri birleştir", kk: "Ұяшықтарды біріктіру" },
});
