/*
 * Holds the texts about pivot tables in Russian, English, Turkish and Kazakh. They serve two
 * places: the short toast, with `pivots` as its title and `more` on its button, and the dialog
 * which that button opens.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * `content` tells users what they can and can't do with pivot tables, so all four languages have
 * to change together when that behaviour does. `hide` labels the checkbox, which the toast's
 * dialog leaves out.
 */
export const { t } = createMessages({
  pivots: { ru: "Сводные таблицы", en: "Pivot tables", tr: "Özet tablolar", kk: "Жиынтық кестелер" },
  more: { ru: "Подробнее", en: "More", tr: "Ayrıntılar", kk: "Толығырақ" },
  title: {
    ru: "Сводные таблицы доступны только для просмотра",
    en: "Pivot tables are read-only",
    tr: "Özet tablolar salt okunurdur",
    kk: "Жиынтық кестелер тек қарауға арналған",
  },
  content: {
    ru: "Их можно смотреть, оформлять и копировать, но не перестраивать и не обновлять. Остальные ячейки редактируются как обычно, а сами таблицы сохраняются в файле.",
    en: "You can read, format and copy them, but not rearrange or refresh them. All other cells are edited as usual, and the file keeps the tables.",
    tr: "Bunları görüntüleyebilir, biçimlendirebilir ve kopyalayabilirsiniz; ancak yeniden düzenleyemez veya yenileyemezsiniz. Diğer hücreler her zamanki gibi düzenlenir ve tablolar dosyada korunur.",
    kk: "Оларды қарауға, безендіруге және көшіруге болады, бірақ қайта құруға немесе жаңартуға болмайды. Қалған ұяшықтар әдеттегідей өңделеді, ал кестелер файлда сақталады.",
  },
  hide: { ru: "Больше не показывать", en: "Don’t show again", tr: "Bir daha gösterme", kk: "Қайта көрсетпеу" },
  understood: { ru: "Понятно", en: "Got it", tr: "Anladım", kk: "Түсінікті" },
});
