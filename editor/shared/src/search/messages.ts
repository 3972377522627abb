/*
 * Translates the labels for finding, replacing and moving between matches into four languages,
 * looked up by key through `t`.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  find: { ru: "Найти…", en: "Find…", tr: "Bul…", kk: "Табу…" },
  replace: { ru: "Заменить…", en: "Replace…", tr: "Değiştir…", kk: "Ауыстыру…" },
  next: { ru: "Найти далее", en: "Find next", tr: "Sonrakini bul", kk: "Келесісін табу" },
  previous: { ru: "Найти предыдущее", en: "Find previous", tr: "Öncekini bul", kk: "Алдыңғысын табу" },
});
