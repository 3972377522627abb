/*
 * Turns the summary of an edit that was not made into one sentence in the user's language. The
 * kind of thing picks the message, and the act picks the participle or verb inside it through a
 * `select`. Cells take another path: their range first decides whether the sentence speaks of
 * rows, columns, one cell or several. English inserts the act as it stands, so its values have to
 * be English participles like "deleted".
 */
import { createMessages } from "@zorvy/i18n";
import type { EditSummary } from "@zorvy/instructions";
import { columnName, isWholeColumns, isWholeRows, type Range, rangeOf, toA1Text } from "@zorvy/ranges";

/** The participles agree with what is named before them. */
function russian(ending: "" | "а" | "о" | "ы"): string {
  // The stress moves to the ending when there is one, and ё is written only under stress:
  // "удалён", but "удалена" and "удалены".
  const stressed = ending ? `ен${ending}` : "ён";
  return `не {act, select, added {добавлен${ending}} deleted {удал${stressed}} moved {перемещ${stressed}} sorted {отсортирован${ending}} other {измен${stressed}}}`;
}

/**
 * The verb holds its own negation and stays the same for singular and plural, so one text serves
 * all the messages.
 */
const TURKISH =
  "{act, select, added {eklenmedi} deleted {silinmedi} moved {taşınmadı} sorted {sıralanmadı} other {değiştirilmedi}}";

const KAZAKH =
  "{act, select, added {қосылмады} deleted {жойылмады} moved {жылжытылмады} sorted {сұрыпталмады} other {өзгертілмеді}}";

/**
 * Apart from `renamed` and `pasted`, the keys are looked up by the kind of thing or by what
 * `placeIn` returns. A new kind needs an entry here under its own name.
 */
const { t } = createMessages({
  sheet: {
    ru: `Лист «{name}» ${russian("")}`,
    en: "Sheet “{name}” wasn’t {act}",
    tr: `“{name}” sayfası ${TURKISH}`,
    kk: `«{name}» парағы ${KAZAKH}`,
  },
  renamed: {
    ru: "Лист «{name}» не переименован в «{newName}»",
    en: "Sheet “{name}” wasn’t renamed to “{newName}”",
    tr: "“{name}” sayfasının adı “{newName}” olarak değiştirilmedi",
    kk: "«{name}» парағының атауы «{newName}» болып өзгертілмеді",
  },
  row: {
    ru: `Строка {place} ${russian("а")}`,
    en: "Row {place} wasn’t {act}",
    tr: `{place}. satır ${TURKISH}`,
    kk: `{place}-жол ${KAZAKH}`,
  },
  rows: {
    ru: `Строки {place} ${russian("ы")}`,
    en: "Rows {place} weren’t {act}",
    tr: `{place}. satırlar ${TURKISH}`,
    kk: `{place}-жолдар ${KAZAKH}`,
  },
  column: {
    ru: `Столбец {place} ${russian("")}`,
    en: "Column {place} wasn’t {act}",
    tr: `{place} sütunu ${TURKISH}`,
    kk: `{place} бағаны ${KAZAKH}`,
  },
  columns: {
    ru: `Столбцы {place} ${russian("ы")}`,
    en: "Columns {place} weren’t {act}",
    tr: `{place} sütunları ${TURKISH}`,
    kk: `{place} бағандары ${KAZAKH}`,
  },
  cell: {
    ru: `Ячейка {place} ${russian("а")}`,
    en: "Cell {place} wasn’t {act}",
    tr: `{place} hücresi ${TURKISH}`,
    kk: `{place} ұяшығы ${KAZAKH}`,
  },
  cells: {
    ru: `Ячейки {place} ${russian("ы")}`,
    en: "Cells {place} weren’t {act}",
    tr: `{place} hücreleri ${TURKISH}`,
    kk: `{place} ұяшықтары ${KAZAKH}`,
  },
  pasted: {
    ru: "Ячейки не вставлены",
    en: "The cells weren’t pasted",
    tr: "Hücreler yapıştırılmadı",
    kk: "Ұяшықтар қойылмады",
  },
  comment: {
    ru: `Комментарий ${russian("")}`,
    en: "The comment wasn’t {act}",
    tr: `Yorum ${TURKISH}`,
    kk: `Пікір ${KAZAKH}`,
  },
  link: {
    ru: `Ссылка ${russian("а")}`,
    en: "The link wasn’t {act}",
    tr: `Bağlantı ${TURKISH}`,
    kk: `Сілтеме ${KAZAKH}`,
  },
  validation: {
    ru: `Проверка данных ${russian("а")}`,
    en: "The data validation wasn’t {act}",
    tr: `Veri doğrulama ${TURKISH}`,
    kk: `Деректерді тексеру ${KAZAKH}`,
  },
  rule: {
    ru: `Правило ${russian("о")}`,
    en: "The rule wasn’t {act}",
    tr: `Kural ${TURKISH}`,
    kk: `Ереже ${KAZAKH}`,
  },
  table: {
    ru: `Таблица ${russian("а")}`,
    en: "The table wasn’t {act}",
    tr: `Tablo ${TURKISH}`,
    kk: `Кесте ${KAZAKH}`,
  },
  filter: {
    ru: `Фильтр ${russian("")}`,
    en: "The filter wasn’t {act}",
    tr: `Filtre ${TURKISH}`,
    kk: `Сүзгі ${KAZAKH}`,
  },
  drawing: {
    ru: `Объект ${russian("")}`,
    en: "The object wasn’t {act}",
    tr: `Nesne ${TURKISH}`,
    kk: `Нысан ${KAZAKH}`,
  },
  name: {
    ru: `Имя ${russian("о")}`,
    en: "The name wasn’t {act}",
    tr: `Ad ${TURKISH}`,
    kk: `Атау ${KAZAKH}`,
  },
});

/** Says that an edit hasn't been made, in the words of the commands: "Sheet “Plan” wasn't deleted". Nothing of what has no name. */
export function describeEdit({ thing, act, name = "", newName, range }: EditSummary): string | undefined {
  // There is no message under this key, so the caller gets nothing to show.
  if (thing === "other") return undefined;
  // Comes before the kinds, as a new name needs a sentence with both names and no act.
  if (newName !== undefined) return t("renamed", { name, newName });
  // The kind is itself the key. Messages without a `{name}` ignore the one they are given.
  if (thing !== "cells") return t(thing, { act, name });
  // Cells without a range can't be placed, and are spoken of as a paste whatever the act is.
  return range ? t(...placeIn(rangeOf(range), act)) : t("pasted");
}

/**
 * Returns the key together with its values, ready to be spread into `t`. The bounds count from
 * zero and include the last row and column.
 */
function placeIn(range: Range, act: string): Parameters<typeof t> {
  const [top, left, bottom, right] = range;
  // A range that is both whole rows and whole columns is the entire sheet, and falls through to
  // the last line. Rows 2 to 4 of the range read "3–5", as users count from one.
  if (isWholeRows(range) && !isWholeColumns(range))
    return top === bottom ? ["row", { act, place: top + 1 }] : ["rows", { act, place: `${top + 1}–${bottom + 1}` }];
  if (isWholeColumns(range) && !isWholeRows(range)) {
    const [first, last] = [columnName(left), columnName(right)];
    return left === right ? ["column", { act, place: first }] : ["columns", { act, place: `${first}–${last}` }];
  }
  // One cell needs both pairs of bounds to be equal; a single row of several cells is still
  // "cells".
  return [top === bottom && left === right ? "cell" : "cells", { act, place: toA1Text(range) }];
}
