/*
 * Holds the words of the validation panel in Russian, English, Turkish and Kazakh, and exports the
 * function that looks them up by key. The list of cards, the editor's fields and their error texts
 * share this one table, while the action that opens the panel takes its title from a separate
 * table one folder up. Some keys repeat codes used in the form, so renaming such a key means
 * checking the code that produces it as well.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * `no_cells`, `no_items`, `no_source` and `source_in_cells` are spelled like the codes that
 * `validateList` returns. The text for commas has a key of its own, `comma`, because that error
 * holds the keys of the faulty items instead of a code. Its advice to use cells works because
 * `validateList` looks for commas only in written items. `chip` and `arrow` are also values of the
 * form's `view`. The `{value}` in `color_of` is a placeholder and has to stay in each translation.
 * `add` and `new_rule` have the same words now, but can be changed separately.
 */
export const { t } = createMessages({
  add: { ru: "Новый список", en: "New list", tr: "Yeni liste", kk: "Жаңа тізім" },
  rules: {
    ru: "Проверки этого листа",
    en: "Rules on this sheet",
    tr: "Bu sayfanın kuralları",
    kk: "Осы парақ ережелері",
  },
  empty: {
    ru: "На этом листе можно вводить любые значения. Список подскажет допустимые и раскрасит их.",
    en: "Cells on this sheet accept any value. A list offers the allowed ones and colours them.",
    tr: "Bu sayfanın hücreleri her değeri alır. Liste, izin verilen değerleri sunar ve renklendirir.",
    kk: "Бұл парақтың ұяшықтары кез келген мәнді қабылдайды. Тізім рұқсат етілген мәндерді ұсынып, бояп береді.",
  },
  remove: { ru: "Удалить", en: "Delete", tr: "Sil", kk: "Жою" },
  remove_all: { ru: "Удалить все", en: "Delete all", tr: "Tümünü sil", kk: "Барлығын жою" },
  show_more: { ru: "Показать ещё", en: "Show more", tr: "Daha fazla göster", kk: "Тағы көрсету" },

  new_rule: { ru: "Новый список", en: "New list", tr: "Yeni liste", kk: "Жаңа тізім" },
  edit_rule: {
    ru: "Допустимые значения",
    en: "Allowed values",
    tr: "İzin verilen değerler",
    kk: "Рұқсат етілген мәндер",
  },
  cells: { ru: "Ячейки", en: "Cells", tr: "Hücreler", kk: "Ұяшықтар" },
  values: { ru: "Значения", en: "Values", tr: "Değerler", kk: "Мәндер" },
  written: { ru: "Записать здесь", en: "Write them here", tr: "Buraya yaz", kk: "Осында жазу" },
  from_cells: { ru: "Взять из ячеек", en: "Take from cells", tr: "Hücrelerden al", kk: "Ұяшықтардан алу" },
  value: { ru: "Значение", en: "Value", tr: "Değer", kk: "Мән" },
  color_of: { ru: "Цвет: {value}", en: "Colour: {value}", tr: "Renk: {value}", kk: "Түс: {value}" },
  no_color: { ru: "Без цвета", en: "No colour", tr: "Renksiz", kk: "Түссіз" },
  add_value: { ru: "Добавить значение", en: "Add a value", tr: "Değer ekle", kk: "Мән қосу" },
  source: {
    ru: "Ячейки со значениями",
    en: "Cells with the values",
    tr: "Değerleri içeren hücreler",
    kk: "Мәндері бар ұяшықтар",
  },
  colors: { ru: "Цвета значений", en: "Colours of the values", tr: "Değerlerin renkleri", kk: "Мәндердің түстері" },
  view: { ru: "Вид в ячейке", en: "Appearance", tr: "Hücredeki görünüm", kk: "Ұяшықтағы көрініс" },
  chip: { ru: "Цветная метка", en: "Coloured chip", tr: "Renkli etiket", kk: "Түрлі түсті белгі" },
  arrow: { ru: "Текст со стрелкой", en: "Text with an arrow", tr: "Oklu metin", kk: "Көрсеткісі бар мәтін" },
  text: { ru: "Только текст", en: "Text only", tr: "Yalnızca metin", kk: "Тек мәтін" },
  only_cells: {
    ru: "Здесь можно изменить только ячейки, на которые действует эта проверка.",
    en: "Only the cells of this rule can be changed here.",
    tr: "Burada yalnızca bu kuralın hücreleri değiştirilebilir.",
    kk: "Мұнда тек осы ереженің ұяшықтарын өзгертуге болады.",
  },

  no_cells: {
    ru: "Укажите ячейки, для которых нужен список",
    en: "Enter the cells that need the list",
    tr: "Listeyi alacak hücreleri belirtin",
    kk: "Тізім қажет ұяшықтарды көрсетіңіз",
  },
  no_items: {
    ru: "Добавьте хотя бы одно значение",
    en: "Add at least one value",
    tr: "En az bir değer ekleyin",
    kk: "Кемінде бір мән қосыңыз",
  },
  comma: {
    ru: "В значении не может быть запятой. Такие значения можно взять из ячеек.",
    en: "A value can’t contain a comma. Such values can be taken from cells.",
    tr: "Değerde virgül olamaz. Böyle değerler hücrelerden alınabilir.",
    kk: "Мәнде үтір болмауы керек. Мұндай мәндерді ұяшықтардан алуға болады.",
  },
  no_source: {
    ru: "Укажите ячейки, в которых стоят значения",
    en: "Enter the cells that hold the values",
    tr: "Değerlerin bulunduğu hücreleri belirtin",
    kk: "Мәндер тұрған ұяшықтарды көрсетіңіз",
  },
  source_in_cells: {
    ru: "Значения не могут стоять в самих ячейках со списком. Укажите другие ячейки.",
    en: "The values can’t be in the cells that have the list. Choose other cells.",
    tr: "Değerler, listeyi alan hücrelerde olamaz. Başka hücreler belirtin.",
    kk: "Мәндер тізімі бар ұяшықтардың өзінде бола алмайды. Басқа ұяшықтарды көрсетіңіз.",
  },
});
