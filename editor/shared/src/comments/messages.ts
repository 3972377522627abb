/*
 * Creates `t`, which gives the comment components their texts by key. Each key has a text in
 * Russian, English, Turkish and Kazakh.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  new_comment: { ru: "Добавить комментарий", en: "Add comment", tr: "Yorum ekle", kk: "Пікір қосу" },
  resolve: { ru: "Отметить как решённый", en: "Resolve", tr: "Çözüldü olarak işaretle", kk: "Шешілді деп белгілеу" },
  reopen: { ru: "Открыть снова", en: "Reopen", tr: "Yeniden aç", kk: "Қайта ашу" },
  resolved: { ru: "Решено", en: "Resolved", tr: "Çözüldü", kk: "Шешілді" },
  no_author: { ru: "Без имени", en: "No name", tr: "Adsız", kk: "Атсыз" },
});
