/*
 * Turns a validation into one short phrase in the user's language. The limits are first made
 * readable by `readLimit`, which tells quoted text, formulas and plain numbers apart. Then the
 * type supplies the subject and the operator picks the sentence around it, while lists and custom
 * formulas have a sentence of their own. The workbook is consulted only for its date system.
 */
import { numberFormatterOf, translateFormula } from "@zorvy/formulas";
import { createMessages, getLocale } from "@zorvy/i18n";
import { builtInNumberFormats, localFormatCode, type ValidationNode } from "@zorvy/sheet-operations";
import { commandManager } from "../editing/CommandManager.ts";

/**
 * Apart from `after` and `before`, the keys are the type and operator names of validations, which
 * are passed to `t` directly. Renaming a key breaks that lookup.
 */
const { t } = createMessages({
  list: { ru: "Список: {first}", en: "List: {first}", tr: "Liste: {first}", kk: "Тізім: {first}" },
  whole: { ru: "Целое число", en: "Whole number", tr: "Tam sayı", kk: "Бүтін сан" },
  decimal: { ru: "Число", en: "Number", tr: "Sayı", kk: "Сан" },
  date: { ru: "Дата", en: "Date", tr: "Tarih", kk: "Күн" },
  time: { ru: "Время", en: "Time", tr: "Saat", kk: "Уақыт" },
  textLength: { ru: "Длина текста", en: "Text length", tr: "Metin uzunluğu", kk: "Мәтін ұзындығы" },
  custom: { ru: "Формула: {first}", en: "Formula: {first}", tr: "Formül: {first}", kk: "Формула: {first}" },
  none: { ru: "Любое значение", en: "Any value", tr: "Herhangi bir değer", kk: "Кез келген мән" },
  between: {
    ru: "{what}: от {first} до {second}",
    en: "{what}: from {first} to {second}",
    tr: "{what}: {first} – {second}",
    kk: "{what}: {first} – {second}",
  },
  notBetween: {
    ru: "{what}: вне промежутка от {first} до {second}",
    en: "{what}: not between {first} and {second}",
    tr: "{what}: {first} – {second} dışında",
    kk: "{what}: {first} – {second} аралығынан тыс",
  },
  equal: { ru: "{what}: {first}", en: "{what}: {first}", tr: "{what}: {first}", kk: "{what}: {first}" },
  notEqual: {
    ru: "{what}: кроме {first}",
    en: "{what}: not {first}",
    tr: "{what}: {first} hariç",
    kk: "{what}: {first} басқа",
  },
  after: {
    ru: "{what}: позже {first}",
    en: "{what}: after {first}",
    tr: "{what}: {first} sonrası",
    kk: "{what}: {first} кейін",
  },
  before: {
    ru: "{what}: раньше {first}",
    en: "{what}: before {first}",
    tr: "{what}: {first} öncesi",
    kk: "{what}: {first} дейін",
  },
  greaterThan: {
    ru: "{what}: больше {first}",
    en: "{what}: more than {first}",
    tr: "{what}: {first} değerinden büyük",
    kk: "{what}: {first} мәнінен үлкен",
  },
  greaterThanOrEqual: {
    ru: "{what}: не меньше {first}",
    en: "{what}: at least {first}",
    tr: "{what}: en az {first}",
    kk: "{what}: кемінде {first}",
  },
  lessThan: {
    ru: "{what}: меньше {first}",
    en: "{what}: less than {first}",
    tr: "{what}: {first} değerinden küçük",
    kk: "{what}: {first} мәнінен кіші",
  },
  lessThanOrEqual: {
    ru: "{what}: не больше {first}",
    en: "{what}: at most {first}",
    tr: "{what}: en çok {first}",
    kk: "{what}: ең көбі {first}",
  },
});

/**
 * Ids of built-in number formats, used both as `numFmtId` and as keys of `builtInNumberFormats`.
 */
const [SHORT_DATE, TIME] = [14, 20];

/** Describes a validation briefly: "Whole number: from 1 to 9". */
export function describeValidation({
  type = "none",
  operator = "between",
  formula1,
  formula2,
}: ValidationNode): string {
  // A missing formula is read as an empty string. That does no harm for a single limit, as only
  // `between` and `notBetween` print the second one.
  const [first, second] = [formula1, formula2].map((formula) => readLimit(type, formula?.v_ ?? ""));
  if (type === "list" || type === "custom") return t(type, { first: first! });
  const what = t.withFallback(type);
  if (type === "none") return what;
  const isMoment = type === "date" || type === "time";
  // Dates and times say "after" and "before" instead of "more than" and "less than". Other
  // operators keep their key, so `greaterThanOrEqual` still reads "at least".
  const key = isMoment ? ({ greaterThan: "after", lessThan: "before" }[operator] ?? operator) : operator;
  return t.withFallback(key, { what, first: first!, second: second! });
}

/** Formats a limit in the notation of the user's language. */
function readLimit(type: string, formula: string): string {
  // A quoted literal, such as the written values of a list: `"Yes,No"` becomes `Yes, No`. The `s`
  // flag lets the text contain line breaks, and doubled quotes inside it stand for single ones.
  const written = /^"(.*)"$/s.exec(formula)?.[1];
  if (written !== undefined) return written.replaceAll('""', '"').replaceAll(",", ", ");
  const locale = getLocale();
  const number = Number(formula);
  // `Number("")` is 0, so an empty formula needs its own check to keep it from being shown as a
  // zero limit.
  if (!formula || Number.isNaN(number)) {
    // As the source of a list, `$A$1:$A$5` is shown as `A1:A5`. For other types, or with a
    // function call, the dollar signs stay and "=" is put in front.
    const text = translateFormula(formula, "en", locale);
    // References and names are shown without "=".
    return type === "list" && !text.includes("(") ? text.replaceAll("$", "") : `=${text}`;
  }
  const numFmtId = type === "date" ? SHORT_DATE : type === "time" ? TIME : 0;
  const code = localFormatCode({ numFmtId, formatCode: builtInNumberFormats[numFmtId]! }, locale);
  // The same serial number means a different day in the 1904 date system, so the setting of the
  // workbook has to be passed on.
  const date1904 = commandManager.model.workbook.workbookPr?.date1904 ?? false;
  return numberFormatterOf(code, { locale, date1904 })(number).value;
}
