/*
 * Holds the texts of the start window outside its dialogs, which have a table of their own. Most
 * are looked up by literal keys, but `desktop`, `documents` and `downloads` are folder roles:
 * `QuickFoldersStore.labelOf` passes the role itself as the key, so these must stay equal to the
 * roles. For a folder named "Documents" a Russian user thus sees "Документы". `menu_delete` and
 * `menu_remove` read the same in Russian but differ in the other languages, so they can't be
 * merged. The no-break space in "Show in folder" keeps its last two words on one line.
 */
import { DocumentKind } from "@zorvy/constants";
import { createMessages } from "@zorvy/i18n";

/** The texts of the sidebar and the list of files. */
export const { t } = createMessages({
  create_group: { ru: "Создать", en: "Create", tr: "Oluştur", kk: "Жасау" },
  create_document: { ru: "Новый документ", en: "New document", tr: "Yeni belge", kk: "Жаңа құжат" },
  create_spreadsheet: { ru: "Новая таблица", en: "New spreadsheet", tr: "Yeni tablo", kk: "Жаңа кесте" },
  open_file: { ru: "Открыть файл", en: "Open a file", tr: "Dosya aç", kk: "Файлды ашу" },
  recent: { ru: "Недавние", en: "Recent", tr: "Son kullanılanlar", kk: "Соңғылар" },
  folders: { ru: "Открыть из папки", en: "Open from a folder", tr: "Klasörden aç", kk: "Қалтадан ашу" },
  desktop: { ru: "Рабочий стол", en: "Desktop", tr: "Masaüstü", kk: "Жұмыс үстелі" },
  documents: { ru: "Документы", en: "Documents", tr: "Belgeler", kk: "Құжаттар" },
  downloads: { ru: "Загрузки", en: "Downloads", tr: "İndirilenler", kk: "Жүктеп алынғандар" },
  today: { ru: "Сегодня", en: "Today", tr: "Bugün", kk: "Бүгін" },
  yesterday: { ru: "Вчера", en: "Yesterday", tr: "Dün", kk: "Кеше" },
  empty_title: {
    ru: "Здесь появятся ваши файлы",
    en: "Your files will appear here",
    tr: "Dosyalarınız burada görünecek",
    kk: "Файлдарыңыз осында көрінеді",
  },
  empty_description: {
    ru: "Начните с чистого листа или откройте файл с этого компьютера",
    en: "Start with a blank page, or open a file from this computer",
    tr: "Boş bir sayfayla başlayın veya bu bilgisayardan bir dosya açın",
    kk: "Таза беттен бастаңыз немесе осы компьютердегі файлды ашыңыз",
  },
  actions_label: { ru: "Действия с файлом", en: "File options", tr: "Dosya seçenekleri", kk: "Файл әрекеттері" },
  file_not_found: { ru: "Файл не найден", en: "File not found", tr: "Dosya bulunamadı", kk: "Файл табылмады" },
  menu_delete: { ru: "Удалить", en: "Delete", tr: "Sil", kk: "Жою" },
  menu_open: { ru: "Открыть", en: "Open", tr: "Aç", kk: "Ашу" },
  menu_remove: { ru: "Удалить", en: "Remove", tr: "Kaldır", kk: "Алып тастау" },
  menu_rename: { ru: "Переименовать", en: "Rename", tr: "Yeniden adlandır", kk: "Атын өзгерту" },
  menu_show_in_folder: {
    ru: "Показать в папке",
    en: "Show in\u00A0folder",
    tr: "Klasörde göster",
    kk: "Қалтада көрсету",
  },
  folder_failed: {
    ru: "Не удалось открыть папку",
    en: "The folder couldn’t be opened",
    tr: "Klasör açılamadı",
    kk: "Қалтаны ашу мүмкін болмады",
  },
  recovery_available: {
    ru: "Сохранились не все изменения",
    en: "Not all changes were saved",
    tr: "Bazı değişiklikler kaydedilmedi",
    kk: "Өзгерістердің бәрі сақталмады",
  },
});

/** Returns the label of the command that creates a document of this kind. */
export function createLabel(kind: DocumentKind): string {
  // Only `DocumentKind.XLS` gets the spreadsheet label, "New spreadsheet" in English. Any other
  // kind falls through to "New document", so a further kind would need a case and a text of its
  // own.
  return t(kind === DocumentKind.XLS ? "create_spreadsheet" : "create_document");
}
