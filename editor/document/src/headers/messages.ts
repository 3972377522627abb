/*
 * Supplies the wording for editing headers and footers and for setting up page numbers, in
 * Russian, English, Turkish and Kazakh. Some entries name a header or footer and the pages it
 * belongs to, others the options that make those pages differ, and the rest cover the position,
 * the visibility and the first number of page numbers.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Each entry has the same four language keys, so a new one needs all four texts. `first`, `even`
 * and `odd` are in lower case, which lets them stand inside a longer label.
 */
export const { t } = createMessages({
  header: { ru: "Верхний колонтитул", en: "Header", tr: "Üst bilgi", kk: "Жоғарғы колонтитул" },
  footer: { ru: "Нижний колонтитул", en: "Footer", tr: "Alt bilgi", kk: "Төменгі колонтитул" },
  first: { ru: "первая страница", en: "first page", tr: "ilk sayfa", kk: "бірінші бет" },
  even: { ru: "чётные страницы", en: "even pages", tr: "çift sayfalar", kk: "жұп беттер" },
  odd: { ru: "нечётные страницы", en: "odd pages", tr: "tek sayfalar", kk: "тақ беттер" },
  different_first: {
    ru: "Особый для первой страницы",
    en: "Different first page",
    tr: "İlk sayfada farklı",
    kk: "Бірінші бетте ерекше",
  },
  odd_and_even: {
    ru: "Разные для чётных и нечётных страниц",
    en: "Different odd and even pages",
    tr: "Tek ve çift sayfalarda farklı",
    kk: "Тақ және жұп беттерде әртүрлі",
  },
  leave: { ru: "Вернуться к тексту", en: "Back to the text", tr: "Metne dön", kk: "Мәтінге оралу" },
  open_numbers: { ru: "Номера страниц…", en: "Page numbers…", tr: "Sayfa numaraları…", kk: "Бет нөмірлері…" },
  numbers: { ru: "Номера страниц", en: "Page numbers", tr: "Sayfa numaraları", kk: "Бет нөмірлері" },
  place: { ru: "Положение", en: "Position", tr: "Konum", kk: "Орны" },
  at_header: { ru: "Вверху страницы", en: "Top of page", tr: "Sayfanın üstü", kk: "Беттің жоғарғы жағы" },
  at_footer: { ru: "Внизу страницы", en: "Bottom of page", tr: "Sayfanın altı", kk: "Беттің төменгі жағы" },
  on_first_page: {
    ru: "Показывать на первой странице",
    en: "Show on the first page",
    tr: "İlk sayfada göster",
    kk: "Бірінші бетте көрсету",
  },
  restart: {
    ru: "Начать с заданного номера",
    en: "Start at a given number",
    tr: "Belirli bir numaradan başlat",
    kk: "Берілген нөмірден бастау",
  },
  start: { ru: "Первый номер", en: "First number", tr: "İlk numara", kk: "Бірінші нөмір" },
});
