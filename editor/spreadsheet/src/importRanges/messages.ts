/*
 * Holds the texts of the panel of linked files, including its title, in four languages.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The panel passes the status of a file straight to `t`, so "awaiting-access", `checking` and
 * `failed` must stay equal to the statuses. "loaded" needs no text, because the panel shows none
 * for it. `update` and `unlink` label buttons that have just an icon, which is why the second also
 * says what happens to the data. `not_updated` expects the names as `files`.
 */
export const { t } = createMessages({
  sidebar_title: {
    ru: "Связанные таблицы",
    en: "Linked spreadsheets",
    tr: "Bağlı tablolar",
    kk: "Байланысты кестелер",
  },
  update_all: { ru: "Обновить все", en: "Update all", tr: "Tümünü güncelle", kk: "Барлығын жаңарту" },
  unlink_all: { ru: "Отключить все", en: "Unlink all", tr: "Tüm bağlantıları kaldır", kk: "Барлығын ажырату" },
  update: { ru: "Обновить", en: "Update", tr: "Güncelle", kk: "Жаңарту" },
  unlink: {
    ru: "Отключить: данные останутся в ячейках",
    en: "Unlink: the data stays in its cells",
    tr: "Bağlantıyı kaldır: veriler hücrelerde kalır",
    kk: "Ажырату: деректер ұяшықтарда қалады",
  },
  empty: {
    ru: "Эта таблица больше не берёт данных из других.",
    en: "This spreadsheet takes no data from others any more.",
    tr: "Bu tablo artık başka tablolardan veri almıyor.",
    kk: "Бұл кесте енді басқа кестелерден дерек алмайды.",
  },
  not_updated: {
    ru: "Не удалось обновить: {files}",
    en: "Couldn’t update {files}",
    tr: "Güncellenemedi: {files}",
    kk: "Жаңарту мүмкін болмады: {files}",
  },
  "awaiting-access": { ru: "Нужен доступ", en: "Needs access", tr: "Erişim gerekli", kk: "Рұқсат керек" },
  checking: { ru: "Загружается…", en: "Loading…", tr: "Yükleniyor…", kk: "Жүктелуде…" },
  failed: { ru: "Недоступна", en: "Can’t be reached", tr: "Ulaşılamıyor", kk: "Қолжетімсіз" },
});
