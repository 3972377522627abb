/*
 * Defines the interface texts for pasting, the format painter and the question about merged cells,
 * each in Russian, English, Turkish and Kazakh. `createMessages` receives the whole table, and
 * only the resulting `t` is exported, so the texts are reached through it. Nothing here depends on
 * an order of calls or changes after loading.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Every entry has the same four languages, so a new or changed text needs all of them. Some
 * entries belong together: `unmerge` asks the question and `unmerge_message` gives the reason for
 * it, while `paste_all`, `paste_values`, `paste_formulas` and `paste_styles` name alternatives and
 * should stay distinct in each language. `left_out_why` lists three kinds of content (pictures,
 * long lists of values, rules that read other sheets), so its wording has to follow what a paste
 * leaves out.
 */
export const { t } = createMessages({
  paste: { ru: "Вставить", en: "Paste", tr: "Yapıştır", kk: "Қою" },
  insert_down: {
    ru: "Вставить скопированные ячейки со сдвигом вниз",
    en: "Insert copied cells and shift down",
    tr: "Kopyalanan hücreleri ekle ve aşağı kaydır",
    kk: "Көшірілген ұяшықтарды қосып, төмен жылжыту",
  },
  insert_right: {
    ru: "Вставить скопированные ячейки со сдвигом вправо",
    en: "Insert copied cells and shift right",
    tr: "Kopyalanan hücreleri ekle ve sağa kaydır",
    kk: "Көшірілген ұяшықтарды қосып, оңға жылжыту",
  },
  copy_format: {
    ru: "Копировать формат (двойной щелчок — несколько раз)",
    en: "Format painter (double-click to use it several times)",
    tr: "Biçimi kopyala (birkaç kez kullanmak için çift tıklayın)",
    kk: "Пішімді көшіру (бірнеше рет қолдану үшін екі рет басыңыз)",
  },
  paste_special: { ru: "Специальная вставка", en: "Paste special", tr: "Özel yapıştır", kk: "Арнайы қою" },
  paste_options: { ru: "Параметры вставки", en: "Paste options", tr: "Yapıştırma seçenekleri", kk: "Қою параметрлері" },
  paste_all: { ru: "Всё", en: "All", tr: "Tümü", kk: "Барлығы" },
  paste_values: { ru: "Только значения", en: "Values only", tr: "Yalnızca değerler", kk: "Тек мәндер" },
  paste_formulas: { ru: "Только формулы", en: "Formulas only", tr: "Yalnızca formüller", kk: "Тек формулалар" },
  paste_styles: { ru: "Только форматы", en: "Formats only", tr: "Yalnızca biçimler", kk: "Тек пішімдер" },
  left_out_why: {
    ru: "Некоторые изображения, длинные списки значений и правила, которые читают другие листы, нельзя перенести в это место.",
    en: "Some pictures, long lists of values, and rules that read other sheets can’t be pasted here.",
    tr: "Bazı resimler, uzun değer listeleri ve diğer sayfaları okuyan kurallar buraya taşınamıyor.",
    kk: "Кейбір суреттерді, ұзын мәндер тізімдерін және басқа парақтарды оқитын ережелерді бұл жерге көшіру мүмкін емес.",
  },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  move: { ru: "Переместить", en: "Move", tr: "Taşı", kk: "Жылжыту" },
  unmerge: {
    ru: "Отменить объединение ячеек?",
    en: "Unmerge cells?",
    tr: "Hücre birleştirme kaldırılsın mı?",
    kk: "Ұяшықтар ажыратылсын ба?",
  },
  unmerge_message: {
    ru: "Данные займут только часть объединённых ячеек, поэтому объединение придётся отменить.",
    en: "The data would cover only a part of some merged cells, so they have to be unmerged.",
    tr: "Veriler birleştirilmiş bazı hücrelerin yalnızca bir bölümünü kaplar; bu yüzden birleştirmenin kaldırılması gerekir.",
    kk: "Деректер біріктірілген ұяшықтардың бір бөлігін алады, сондықтан оларды ажырату керек.",
  },
});
