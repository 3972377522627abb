/*
 * Turns the summary of an edit that didn't take effect into one sentence in the current language.
 * Message templates are assembled once, when the module loads: each combines a thing, what wasn't
 * done to it and, if known, what another user did. Nested selects on `act`, `way` and `cause` pick
 * the words at the time of the call. describeEdit chooses the message key and fills in the values,
 * with placeIn wording the location of cells; describeWriting joins several plain cell changes
 * into one sentence. Both return undefined when there is nothing suitable to say.
 */
import { createMessages, type Locale } from "@zorvy/i18n";
import type { EditSummary } from "@zorvy/instructions";
import { columnName, isWholeColumns, isWholeRows, type Range, rangeOf, toA1Text, uniteRanges } from "@zorvy/ranges";
import { groupBy } from "@zorvy/utils";

/** Of a Russian participle: he, she, it, they. */
type Ending = "" | "а" | "о" | "ы";

/**
 * Builds the Russian predicate as a select on `act`, with the gender and number already fixed by
 * the ending.
 */
function russian(ending: Ending): string {
  // Participles stressed on the ending change their vowel: “удалён” without an ending, but
  // “удалена” and “удалены” with one. Those such as “добавлен” just take the ending.
  const stressed = ending ? `ен${ending}` : "ён";
  // An act without a branch of its own, such as “renamed”, falls to `other` and reads as
  // “changed”.
  return `не {act, select, added {добавлен${ending}} deleted {удал${stressed}} moved {перемещ${stressed}} sorted {отсортирован${ending}} merged {объедин${stressed}} other {измен${stressed}}}`;
}

/** What is said after a colon, of something that was done to a thing and stays, or isn't done again. */
const STAYS: Record<Locale, string> = {
  ru: "{act, select, added {добавление} deleted {удаление} moved {перемещение} sorted {сортировку} merged {объединение} renamed {переименование} other {изменение}} не удалось {way, select, undo {отменить} other {повторить}}",
  en: "the {act, select, added {insertion} deleted {deletion} moved {move} sorted {sorting} merged {merging} renamed {renaming} other {change}} couldn’t be {way, select, undo {undone} other {redone}}",
  tr: "{act, select, added {ekleme} deleted {silme} moved {taşıma} sorted {sıralama} merged {birleştirme} renamed {yeniden adlandırma} other {değişiklik}} {way, select, undo {geri alınamadı} other {yinelenemedi}}",
  kk: "{act, select, added {қосуды} deleted {жоюды} moved {жылжытуды} sorted {сұрыптауды} merged {біріктіруді} renamed {атауын өзгертуді} other {өзгертуді}} {way, select, undo {болдырмау} other {қайталау}} мүмкін болмады",
};

/**
 * The verb has one form for one thing or several, so unlike the Russian text this needs no ending.
 * The same goes for the Kazakh one.
 */
const TURKISH =
  "{act, select, added {eklenmedi} deleted {silinmedi} moved {taşınmadı} sorted {sıralanmadı} merged {birleştirilmedi} other {değiştirilmedi}}";

const KAZAKH =
  "{act, select, added {қосылмады} deleted {жойылмады} moved {жылжытылмады} sorted {сұрыпталмады} merged {біріктірілмеді} other {өзгертілмеді}}";

/** What others have done to a thing, said after a colon. The Russian pronoun agrees with it. */
function causes(ending: Ending): Record<Locale, string> {
  // The ending also tells the number, so English needs no parameter of its own: “ы” is the plural
  // and gives “them”, the other three give “it”.
  const [his, it] = [{ "": "его", а: "её", о: "его", ы: "их" }[ending], ending === "ы" ? "them" : "it"];
  // The `none` branch is empty, so a sentence without a known cause ends after the predicate. An
  // unlisted cause gets the general wording about another user's changes.
  return {
    ru: `{cause, select, none {} deleted {: другой пользователь удалил ${his}} merged {: другой пользователь объединил ${his} с соседними} replaced {: в неё одновременно писал другой пользователь} other {: мешают изменения другого пользователя}}`,
    en: `{cause, select, none {} deleted {: another user deleted ${it}} merged {: another user merged ${it} with others} replaced {: another user wrote there at the same moment} other {: another user’s changes are in the way}}`,
    tr: "{cause, select, none {} deleted {: başka bir kullanıcı sildi} merged {: başka bir kullanıcı diğerleriyle birleştirdi} replaced {: aynı anda başka bir kullanıcı da oraya yazdı} other {: başka bir kullanıcının değişiklikleri engel oluyor}}",
    kk: "{cause, select, none {} deleted {: басқа пайдаланушы жойды} merged {: басқа пайдаланушы көршілерімен біріктірді} replaced {: сол сәтте оған басқа пайдаланушы да жазды} other {: басқа пайдаланушының өзгерістері кедергі келтіреді}}",
  };
}

/** Says of a thing that nothing was done to it, or that this couldn't be undone or redone. The Russian participle agrees with it. */
function refused(ending: Ending, things: Record<Locale, string>): Record<Locale, string> {
  const why = causes(ending);
  // Joins the parts without separators, so each brings its own. The `new` branch starts with a
  // space, as in “Cell B2 wasn’t changed”; the other branch and the causes start with a colon, as
  // in “Cells A1:C7: the sorting couldn’t be undone”.
  const say = (locale: Locale, isNotDone: string) =>
    `${things[locale]}{way, select, new { ${isNotDone}} other {: ${STAYS[locale]}}}${why[locale]}`;
  // English inserts `act` itself, so its values have to be past participles that fit after
  // “wasn’t”. The other languages translate it through a select.
  return {
    ru: say("ru", russian(ending)),
    en: say("en", `${ending === "ы" ? "weren’t" : "wasn’t"} {act}`),
    tr: say("tr", TURKISH),
    kk: say("kk", KAZAKH),
  };
}

/**
 * Keys from `sheet` to `drawing` that equal a `thing` are looked up directly by describeEdit, so a
 * new kind of thing needs a message under its own name. The ending passed to refused must match
 * the gender and number of the Russian noun.
 */
const { t } = createMessages({
  sheet: refused("", { ru: "Лист «{name}»", en: "Sheet “{name}”", tr: "“{name}” sayfası", kk: "«{name}» парағы" }),
  renamed: {
    ru: "Лист «{name}» не переименован в «{newName}»",
    en: "Sheet “{name}” wasn’t renamed to “{newName}”",
    tr: "“{name}” sayfasının adı “{newName}” olarak değiştirilmedi",
    kk: "«{name}» парағының атауы «{newName}» болып өзгертілмеді",
  },
  row: refused("а", { ru: "Строка {place}", en: "Row {place}", tr: "{place}. satır", kk: "{place}-жол" }),
  rows: refused("ы", { ru: "Строки {place}", en: "Rows {place}", tr: "{place}. satırlar", kk: "{place}-жолдар" }),
  column: refused("", { ru: "Столбец {place}", en: "Column {place}", tr: "{place} sütunu", kk: "{place} бағаны" }),
  columns: refused("ы", {
    ru: "Столбцы {place}",
    en: "Columns {place}",
    tr: "{place} sütunları",
    kk: "{place} бағандары",
  }),
  cell: refused("а", { ru: "Ячейка {place}", en: "Cell {place}", tr: "{place} hücresi", kk: "{place} ұяшығы" }),
  cells: refused("ы", { ru: "Ячейки {place}", en: "Cells {place}", tr: "{place} hücreleri", kk: "{place} ұяшықтары" }),
  gone: {
    ru: "Другой пользователь удалил ячейку, в которую вы писали",
    en: "Another user deleted the cell you were writing in",
    tr: "Başka bir kullanıcı, yazdığınız hücreyi sildi",
    kk: "Басқа пайдаланушы сіз жазып жатқан ұяшықты жойды",
  },
  hidden: {
    ru: "Другой пользователь скрыл ячейку, в которую вы писали",
    en: "Another user hid the cell you were writing in",
    tr: "Başka bir kullanıcı, yazdığınız hücreyi gizledi",
    kk: "Басқа пайдаланушы сіз жазып жатқан ұяшықты жасырды",
  },
  movedApart: {
    ru: "Другой пользователь сдвинул или отсортировал вырезанные ячейки: вставится только их копия",
    en: "Another user moved or sorted some of the cells you cut: only a copy will be pasted",
    tr: "Başka bir kullanıcı kestiğiniz hücreleri kaydırdı veya sıraladı: yalnızca kopyaları yapıştırılacak",
    kk: "Басқа пайдаланушы сіз қиып алған ұяшықтарды жылжытты немесе сұрыптады: тек көшірмесі қойылады",
  },
  pasted: {
    ru: "Ячейки не вставлены",
    en: "The cells weren’t pasted",
    tr: "Hücreler yapıştırılmadı",
    kk: "Ұяшықтар қойылмады",
  },
  valuesOnly: {
    ru: "Вместо формул вставлены их значения: другой пользователь удалил ячейки, на которые они ссылаются",
    en: "Values were pasted in place of formulas: another user deleted the cells they refer to",
    tr: "Formüllerin yerine değerleri yapıştırıldı: başka bir kullanıcı başvurdukları hücreleri sildi",
    kk: "Формулалардың орнына мәндері қойылды: басқа пайдаланушы олар сілтейтін ұяшықтарды жойды",
  },
  comment: refused("", { ru: "Комментарий", en: "The comment", tr: "Yorum", kk: "Пікір" }),
  link: refused("а", { ru: "Ссылка", en: "The link", tr: "Bağlantı", kk: "Сілтеме" }),
  validation: refused("а", {
    ru: "Проверка данных",
    en: "The data validation",
    tr: "Veri doğrulama",
    kk: "Деректерді тексеру",
  }),
  rule: refused("о", { ru: "Правило", en: "The rule", tr: "Kural", kk: "Ереже" }),
  table: refused("а", { ru: "Таблица", en: "The table", tr: "Tablo", kk: "Кесте" }),
  filter: refused("", { ru: "Фильтр", en: "The filter", tr: "Filtre", kk: "Сүзгі" }),
  drawing: refused("", { ru: "Объект", en: "The object", tr: "Nesne", kk: "Нысан" }),
  name: refused("о", { ru: "Имя", en: "The name", tr: "Ad", kk: "Атау" }),
});

/**
 * Says that an edit hasn't been made, in the words of the commands: "Sheet “Plan” wasn't deleted". Or that it couldn't be undone or
 * redone. Nothing of what has neither a name nor a place.
 */
export function describeEdit({ thing, name = "", newName, range, ...edit }: EditSummary): string | undefined {
  // The selects need a value for an ordinary edit too: `new` leads to “wasn’t …”, and `none` adds
  // no cause.
  const said = { act: edit.act, way: edit.way ?? "new", cause: edit.cause ?? "none" };
  if (thing === "other") return undefined;
  // Only a first attempt at renaming names both titles. If its undo or redo failed, the edit goes
  // on to the `sheet` message, which says “the renaming couldn’t be redone”.
  if (newName !== undefined && !edit.way) return t("renamed", { name, newName });
  // These messages have no {place}, so a range on such an edit isn't mentioned.
  if (thing !== "cells") return t(thing, { ...said, name });
  if (range) return t(...placeIn(rangeOf(range), name, said));
  // Added cells without a range are a paste. Here the cause `deleted` means that the paste did
  // happen, but with values instead of formulas, so this has to be decided before the causes
  // below.
  if (edit.act === "added") return t(edit.cause === "deleted" ? "valuesOnly" : "pasted");
  if (edit.cause === "moved") return t("movedApart");
  return edit.cause === "deleted" ? t("gone") : edit.cause === "hidden" ? t("hidden") : undefined;
}

/** A notice has no room for more. */
const MOST_PLACES = 5;

/** Says the same in one sentence of several edits, if all that they were to do was to write into cells. */
export function describeWriting(edits: readonly EditSummary[]): string | undefined {
  // Ranges are united sheet by sheet, because equal coordinates on two sheets are different cells.
  const places = [...groupBy(edits, ({ name = "" }) => name)].flatMap(([sheet, group]) =>
    uniteRanges(group.flatMap(({ range }) => (range ? [rangeOf(range)] : []))).map((range) => cellsIn(range, sheet)),
  );
  // One edit that is of another kind, is an undo or redo, or lacks a range rules out the joint
  // sentence, which would otherwise misreport or omit it.
  const isWriting = edits.every(
    ({ thing, act, way, range }) => thing === "cells" && act === "changed" && !way && range,
  );
  // `every` is true for an empty list, so the check for places also covers a call without edits.
  // The limit applies to the united ranges, not to the number of edits.
  if (!isWriting || !places.length || places.length > MOST_PLACES) return undefined;
  // The edits may have different causes, so the sentence gives the general one.
  return t("cells", { act: "changed", way: "new", cause: "other", place: places.join(", ") });
}

function cellsIn(range: Range, sheet: string): string {
  // An empty sheet name yields just “B2”; with a name it is “Plan!B2”.
  return `${sheet && `${sheet}!`}${toA1Text(range)}`;
}

/**
 * Returns the message key together with its values, ready to be spread into `t`. Indexes count
 * from zero, while users see rows from 1: top 4 and bottom 6 give `rows` with “5–7”.
 */
function placeIn(range: Range, sheet: string, said: Record<"act" | "way" | "cause", string>): Parameters<typeof t> {
  const [top, left, bottom, right] = range;
  // A range that covers all rows and all columns fits neither this case nor the next, and is
  // worded as cells.
  if (isWholeRows(range) && !isWholeColumns(range))
    return top === bottom
      ? ["row", { ...said, place: top + 1 }]
      : ["rows", { ...said, place: `${top + 1}–${bottom + 1}` }];
  if (isWholeColumns(range) && !isWholeRows(range)) {
    const [first, last] = [columnName(left), columnName(right)];
    return left === right ? ["column", { ...said, place: first }] : ["columns", { ...said, place: `${first}–${last}` }];
  }
  return [top === bottom && left === right ? "cell" : "cells", { ...said, place: cellsIn(range, sheet) }];
}
