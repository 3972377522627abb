/*
 * Turns the error code of a cell that got no imported data into a title, a text and sometimes a
 * remedy, in four languages. Three codes are handled first and only with the store of the open
 * workbook, because their texts need an address or a limit from it. All other codes go through a
 * table that folds them into a smaller set of texts, and a code that the table lacks gets the
 * general failure. Nothing is kept between calls: each explanation reads the store anew.
 */
import { createMessages } from "@zorvy/i18n";
import type { CellPath } from "@zorvy/ranges";
import type { ErrorExplanation } from "../outside/ErrorExplanation.ts";
import { currentImportRanges } from "./currentImportRanges.ts";
import type { ImportRangeError } from "./importRangeErrors.ts";
import { openLinkedFiles } from "./importRangesFeature.ts";

/**
 * Every text comes with a title under the same key plus `_title`. The end of `explainImportError`
 * builds the title's key from that of the text, so the two must be renamed or added together. The
 * caller has to pass `address` for `no_access`, and `count` for `many_files` and `many_ranges`.
 * Turkish and Kazakh use `count` without plural forms, since their nouns don't change after a
 * number.
 */
const { t } = createMessages({
  no_access_title: {
    ru: "Нужен доступ к таблице",
    en: "Access needed",
    tr: "Erişim gerekli",
    kk: "Кестеге қол жеткізу керек",
  },
  no_access: {
    ru: "Разрешите брать данные из таблицы {address}. Они появятся у всех, кому доступен этот файл.",
    en: "Allow data to be taken from the spreadsheet {address}. Everyone who can open this file will see it.",
    tr: "{address} tablosundan veri alınmasına izin verin. Bu dosyayı açabilen herkes verileri görür.",
    kk: "{address} кестесінен дерек алуға рұқсат беріңіз. Оларды осы файлды аша алатындардың бәрі көреді.",
  },
  grant_access: { ru: "Разрешить доступ", en: "Allow access", tr: "Erişime izin ver", kk: "Рұқсат беру" },
  refused_title: { ru: "Нет доступа к таблице", en: "No access", tr: "Erişim yok", kk: "Кестеге қол жетпейді" },
  refused: {
    ru: "Таблицу, из которой берутся данные, нельзя прочитать. Попросите её владельца открыть доступ.",
    en: "The spreadsheet that the data comes from can’t be read. Ask its owner for access.",
    tr: "Verilerin geldiği tablo okunamıyor. Sahibinden erişim isteyin.",
    kk: "Деректер алынатын кестені оқу мүмкін емес. Иесінен рұқсат сұраңыз.",
  },
  failed_title: { ru: "Данные не получены", en: "No data", tr: "Veri alınamadı", kk: "Дерек алынбады" },
  failed: {
    ru: "Не удалось получить данные из другой таблицы.",
    en: "The data of the other spreadsheet couldn’t be loaded.",
    tr: "Diğer tablonun verileri alınamadı.",
    kk: "Басқа кестенің деректерін алу мүмкін болмады.",
  },
  invalid_url_title: { ru: "Неверная ссылка", en: "Invalid link", tr: "Yanlış bağlantı", kk: "Сілтеме қате" },
  invalid_url: {
    ru: "Ссылка в формуле ведёт не на таблицу. Проверьте её.",
    en: "The link in the formula doesn’t lead to a spreadsheet. Check it.",
    tr: "Formüldeki bağlantı bir tabloya gitmiyor. Bağlantıyı denetleyin.",
    kk: "Формуладағы сілтеме кестеге апармайды. Оны тексеріңіз.",
  },
  range_missing_title: { ru: "Диапазон не найден", en: "Range not found", tr: "Aralık yok", kk: "Ауқым табылмады" },
  range_missing: {
    ru: "В другой таблице нет такого диапазона. Проверьте имя листа и адрес ячеек.",
    en: "The other spreadsheet has no such range. Check the name of the sheet and the address of the cells.",
    tr: "Diğer tabloda böyle bir aralık yok. Çalışma sayfasının adını ve hücre adresini denetleyin.",
    kk: "Басқа кестеде мұндай ауқым жоқ. Парақ атауы мен ұяшықтар мекенжайын тексеріңіз.",
  },
  self_reference_title: {
    ru: "Ссылка на саму таблицу",
    en: "Link to the same spreadsheet",
    tr: "Tablonun kendisi",
    kk: "Кестенің өзіне сілтеме",
  },
  self_reference: {
    ru: "Таблица не может брать данные из самой себя. Сошлитесь на её ячейки прямо.",
    en: "A spreadsheet can’t take data from itself. Refer to its cells directly.",
    tr: "Bir tablo kendisinden veri alamaz. Hücrelerine doğrudan başvurun.",
    kk: "Кесте өзінен дерек ала алмайды. Ұяшықтарына тікелей сілтеңіз.",
  },
  many_files_title: {
    ru: "Слишком много таблиц",
    en: "Too many spreadsheets",
    tr: "Çok fazla tablo",
    kk: "Кестелер тым көп",
  },
  many_files: {
    ru: "Данные можно брать не больше чем из {count, plural, one {# таблицы} other {# таблиц}}. Отключите ненужные.",
    en: "Data can be taken from {count, plural, one {# spreadsheet} other {# spreadsheets}} at most. Unlink those that you don’t need.",
    tr: "En çok {count} tablodan veri alınabilir. Gerekmeyenlerin bağlantısını kaldırın.",
    kk: "Деректерді ең көбі {count} кестеден алуға болады. Керек еместерін ажыратыңыз.",
  },
  show_linked: {
    ru: "Показать связанные таблицы",
    en: "Show linked spreadsheets",
    tr: "Bağlı tabloları göster",
    kk: "Байланысты кестелерді көрсету",
  },
  many_ranges_title: {
    ru: "Слишком много диапазонов",
    en: "Too many ranges",
    tr: "Çok fazla aralık",
    kk: "Ауқымдар тым көп",
  },
  many_ranges: {
    ru: "Из одной таблицы можно взять не больше {count, plural, one {# диапазона} other {# диапазонов}}.",
    en: "One spreadsheet can give {count, plural, one {# range} other {# ranges}} at most.",
    tr: "Bir tablodan en çok {count} aralık alınabilir.",
    kk: "Бір кестеден ең көбі {count} ауқым алуға болады.",
  },
  large_title: {
    ru: "Слишком большой диапазон",
    en: "The range is too large",
    tr: "Aralık çok büyük",
    kk: "Ауқым тым үлкен",
  },
  large: {
    ru: "В диапазоне слишком много ячеек. Возьмите меньше.",
    en: "The range has too many cells. Choose fewer.",
    tr: "Aralıkta çok fazla hücre var. Daha azını alın.",
    kk: "Ауқымда ұяшықтар тым көп. Азырақ алыңыз.",
  },
});

/**
 * The texts that need no values. Those with an address or a count are left out, because the table
 * below has no way to supply one.
 */
type Text = "failed" | "invalid_url" | "large" | "range_missing" | "refused" | "self_reference";

/**
 * Several codes may share a text: a password and an expired link both end as `refused`. The record
 * is partial because the codes for missing access and for the two limits on linked files are
 * answered before the lookup.
 */
const TEXTS: Readonly<Partial<Record<ImportRangeError, Text>>> = {
  "access-denied": "refused",
  "file-password": "refused",
  "link-has-expired": "refused",
  common: "failed",
  "error-while-fetching": "failed",
  "incorrect-file-type": "invalid_url",
  "invalid-url": "invalid_url",
  "limit-max-size": "large",
  "range-missing": "range_missing",
  "special-invalid-error": "range_missing",
  "self-reference": "self_reference",
};

/** The errors with an article on the support site. */
const WITH_HELP: ReadonlySet<string> = new Set<ImportRangeError>(["limit-max-size", "self-reference", "invalid-url"]);

/** Explains why a cell has no data from another workbook. */
export function explainImportError(error: string, cell: CellPath): ErrorExplanation {
  // Kept in a constant so that the remedy, which runs later, acts on the same store that the
  // explanation was made from, even if another one has been set since.
  const importRanges = currentImportRanges.store;
  // Without a store there is no address to show and nothing that could grant access, so the code
  // falls through to the table, which doesn't list it, and is explained as `failed`.
  if (error === "no-file-access" && importRanges) {
    // If no link is found at the cell, the address is filled in as an empty text. Access is
    // requested only when the remedy is run, and for this cell.
    return {
      title: t("no_access_title"),
      text: t("no_access", { address: importRanges.linkAt(cell)?.url ?? "" }),
      remedy: { label: t("grant_access"), run: () => importRanges.grantAccessAndRecalculate(cell) },
    };
  }
  // The count comes from the limits in the store, so the text follows them: with a limit of 50,
  // the English one says "from 50 spreadsheets at most". The remedy opens the panel in which files
  // can be unlinked. Help is set here directly, since this result never reaches the check of
  // `WITH_HELP`.
  if (error === "limit-linked-file-exceeded" && importRanges) {
    return {
      title: t("many_files_title"),
      text: t("many_files", { count: importRanges.limits.maxFiles }),
      hasHelp: true,
      remedy: { label: t("show_linked"), run: openLinkedFiles },
    };
  }
  // This limit applies to the ranges of one file, unlike the one above, which counts files. It has
  // neither a remedy nor help.
  if (error === "limit-linked-file-ranges-exceeded" && importRanges) {
    return { title: t("many_ranges_title"), text: t("many_ranges", { count: importRanges.limits.maxRangesPerFile }) };
  }
  // The cast only satisfies the type of the table: `error` can be any string, and one without an
  // entry gives `undefined` and so `failed`.
  const text = TEXTS[error as ImportRangeError] ?? "failed";
  // For example, "file-password" gives `refused`, so the title is read from `refused_title` and
  // there is no help. Help is looked up by the code, not by the text: "invalid-url" and
  // "incorrect-file-type" show the same words, but only the first has an article.
  return { title: t(`${text}_title`), text: t(text), hasHelp: WITH_HELP.has(error) };
}
