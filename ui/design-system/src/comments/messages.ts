/*
 * Holds the labels of the comment thread in four languages and exports one lookup for them; the
 * entry's menu passes its `itemKey` straight to it, so those names must match.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  comment: { ru: "Комментарий", en: "Comment", tr: "Yorum", kk: "Пікір" },
  answer: { ru: "Ответить", en: "Reply", tr: "Yanıtla", kk: "Жауап беру" },
  add: { ru: "Добавить", en: "Add", tr: "Ekle", kk: "Қосу" },
  save: { ru: "Сохранить", en: "Save", tr: "Kaydet", kk: "Сақтау" },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  edit: { ru: "Изменить", en: "Edit", tr: "Düzenle", kk: "Өзгерту" },
  delete: { ru: "Удалить", en: "Delete", tr: "Sil", kk: "Жою" },
  more: { ru: "Другие действия", en: "More actions", tr: "Diğer işlemler", kk: "Басқа әрекеттер" },
});
