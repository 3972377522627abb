/*
 * Holds the texts of the sheet tabs, their menus and the dialog that confirms a deletion, in
 * Russian, English, Turkish and Kazakh. The modules that define actions look up their labels once,
 * while they load. The question in the dialog is looked up inside a function instead, so the
 * sheet's name is read when that function is called.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * `{name}` in `delete_question` has to be spelt the same in all four languages, because
 * `removeSheet` passes the sheet's name under that key. An ellipsis in the text is part of the
 * label, as in `sheet_menu`. The titles and buttons of the dialog come from here too.
 */
export const { t } = createMessages({
  sheets: { ru: "Листы", en: "Sheets", tr: "Çalışma sayfaları", kk: "Парақтар" },
  next_sheet: { ru: "Следующий лист", en: "Next sheet", tr: "Sonraki çalışma sayfası", kk: "Келесі парақ" },
  previous_sheet: { ru: "Предыдущий лист", en: "Previous sheet", tr: "Önceki çalışma sayfası", kk: "Алдыңғы парақ" },
  add_sheet: { ru: "Добавить лист", en: "Add a sheet", tr: "Çalışma sayfası ekle", kk: "Парақ қосу" },
  duplicate: { ru: "Дублировать", en: "Duplicate", tr: "Çoğalt", kk: "Көшірмесін жасау" },
  rename: { ru: "Переименовать", en: "Rename", tr: "Yeniden adlandır", kk: "Атын өзгерту" },
  delete: { ru: "Удалить", en: "Delete", tr: "Sil", kk: "Жою" },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  delete_title: {
    ru: "Удалить лист?",
    en: "Delete the sheet?",
    tr: "Çalışma sayfası silinsin mi?",
    kk: "Парақ жойылсын ба?",
  },
  delete_question: {
    ru: "Лист «{name}» будет удалён со всеми данными. Формулы, которые их используют, потеряют свои ссылки.",
    en: "“{name}” will be deleted with all its data. Formulas that use it will lose their references.",
    tr: "“{name}” tüm verileriyle birlikte silinecek. Onu kullanan formüller başvurularını kaybedecek.",
    kk: "«{name}» парағы барлық деректерімен жойылады. Оны пайдаланатын формулалар сілтемелерін жоғалтады.",
  },
  all_sheets: { ru: "Все листы", en: "All sheets", tr: "Tüm çalışma sayfaları", kk: "Барлық парақ" },
  sheet_menu: {
    ru: "Действия с листом…",
    en: "Sheet actions…",
    tr: "Çalışma sayfası işlemleri…",
    kk: "Парақ әрекеттері…",
  },
  hide: { ru: "Скрыть", en: "Hide", tr: "Gizle", kk: "Жасыру" },
  show: {
    ru: "Показать скрытый лист",
    en: "Show hidden sheet",
    tr: "Gizli çalışma sayfasını göster",
    kk: "Жасырын парақты көрсету",
  },
  color: { ru: "Цвет ярлычка", en: "Tab colour", tr: "Sekme rengi", kk: "Қойынды түсі" },
  no_color: { ru: "Без цвета", en: "No colour", tr: "Renksiz", kk: "Түссіз" },
});
