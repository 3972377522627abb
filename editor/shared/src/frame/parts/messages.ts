/*
 * Holds the texts of the menu bar, toolbar, status bar and context menu in four languages.
 * `MainMenu` passes menu names straight to `t`, so each `MenuName` needs a key of the same
 * spelling here.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * `more` labels the overflow of both the menu bar and the toolbar, so a change of its wording
 * shows up in both places.
 */
export const { t } = createMessages({
  file: { ru: "Файл", en: "File", tr: "Dosya", kk: "Файл" },
  edit: { ru: "Правка", en: "Edit", tr: "Düzen", kk: "Өңдеу" },
  view: { ru: "Вид", en: "View", tr: "Görünüm", kk: "Көрініс" },
  insert: { ru: "Вставка", en: "Insert", tr: "Ekle", kk: "Кірістіру" },
  format: { ru: "Формат", en: "Format", tr: "Biçim", kk: "Пішім" },
  data: { ru: "Данные", en: "Data", tr: "Veri", kk: "Деректер" },
  page: { ru: "Страница", en: "Page", tr: "Sayfa", kk: "Бет" },
  table: { ru: "Таблица", en: "Table", tr: "Tablo", kk: "Кесте" },
  review: { ru: "Рецензирование", en: "Review", tr: "Gözden geçir", kk: "Рецензиялау" },
  help: { ru: "Справка", en: "Help", tr: "Yardım", kk: "Анықтама" },
  more: { ru: "Ещё", en: "More", tr: "Diğer", kk: "Тағы" },
  menu_bar: { ru: "Главное меню", en: "Main menu", tr: "Ana menü", kk: "Негізгі мәзір" },
  toolbar: { ru: "Панель инструментов", en: "Toolbar", tr: "Araç çubuğu", kk: "Құралдар тақтасы" },
  status_bar: { ru: "Строка состояния", en: "Status bar", tr: "Durum çubuğu", kk: "Күй жолағы" },
  context_menu: { ru: "Контекстное меню", en: "Context menu", tr: "Bağlam menüsü", kk: "Мәтінмәндік мәзір" },
});
