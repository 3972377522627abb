/*
 * Supplies the texts for the panel of defined names, its cards and the question before all names
 * are deleted. Each key has a Russian, English, Turkish and Kazakh version, and components get
 * them through `t`.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Keys are shared between components, so check the uses before rewording one: `names` is both the
 * title of the side panel and the label of the list in it. `only_on` contains the placeholder
 * `{sheet}`, which `NameCard` fills with the name of a sheet, so every translation has to keep it
 * unchanged. `lost` appears beside an empty range field, which is why it asks for other cells. The
 * `delete_all` texts and `keep` belong to one dialog, where `keep` is the button that cancels.
 */
export const { t } = createMessages({
  names: { ru: "Именованные диапазоны", en: "Named ranges", tr: "Adlandırılmış aralıklar", kk: "Атаулы ауқымдар" },
  new_name: {
    ru: "Имя для выделенных ячеек",
    en: "Name for the selected cells",
    tr: "Seçili hücreler için ad",
    kk: "Таңдалған ұяшықтардың атауы",
  },
  add: { ru: "Добавить", en: "Add", tr: "Ekle", kk: "Қосу" },
  name: { ru: "Имя", en: "Name", tr: "Ad", kk: "Атау" },
  cells: { ru: "Ячейки", en: "Cells", tr: "Hücreler", kk: "Ұяшықтар" },
  formula: { ru: "Формула", en: "Formula", tr: "Formül", kk: "Формула" },
  wrong_formula: {
    ru: "В формуле ошибка",
    en: "There is a mistake in the formula",
    tr: "Formülde hata var",
    kk: "Формулада қате бар",
  },
  only_on: {
    ru: "Только на листе «{sheet}»",
    en: "Only on the sheet “{sheet}”",
    tr: "Yalnızca “{sheet}” çalışma sayfasında",
    kk: "Тек «{sheet}» парағында",
  },
  lost: {
    ru: "Эти ячейки удалены. Укажите другие.",
    en: "These cells were deleted. Choose others.",
    tr: "Bu hücreler silindi. Başkalarını seçin.",
    kk: "Бұл ұяшықтар жойылған. Басқаларын көрсетіңіз.",
  },
  go_to: { ru: "Перейти к ячейкам", en: "Go to the cells", tr: "Hücrelere git", kk: "Ұяшықтарға өту" },
  delete: { ru: "Удалить имя", en: "Delete the name", tr: "Adı sil", kk: "Атауды жою" },
  delete_all_title: {
    ru: "Удалить все имена?",
    en: "Delete all names?",
    tr: "Tüm adlar silinsin mi?",
    kk: "Барлық атауды жою керек пе?",
  },
  delete_all_question: {
    ru: "Продолжить можно только без именованных диапазонов. Формулы, в которых есть такие имена, покажут ошибку.",
    en: "You can only continue without named ranges. Formulas that use them will show an error.",
    tr: "Yalnızca adlandırılmış aralıklar olmadan devam edebilirsiniz. Bu adları kullanan formüller hata gösterecek.",
    kk: "Тек атаулы ауқымдарсыз жалғастыруға болады. Осындай атаулары бар формулалар қате көрсетеді.",
  },
  delete_all: { ru: "Удалить имена", en: "Delete names", tr: "Adları sil", kk: "Атауларды жою" },
  keep: { ru: "Отмена", en: "Cancel", tr: "Vazgeç", kk: "Бас тарту" },
  empty: {
    ru: "Дайте имя ячейкам, и его можно будет писать в формулах вместо адреса.",
    en: "Give cells a name, and formulas can use it in place of their address.",
    tr: "Hücrelere bir ad verin; formüllerde adres yerine bu adı kullanabilirsiniz.",
    kk: "Ұяшықтарға атау беріңіз, сонда формулаларда мекенжайдың орнына соны жазуға болады.",
  },
});
