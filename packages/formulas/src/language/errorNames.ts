const RUSSIAN: Readonly<Record<string, string>> = {
  "#ERROR!": "#ОШИБКА!",
  "#REF!": "#ССЫЛКА!",
  "#VALUE!": "#ЗНАЧ!",
  "#DIV/0!": "#ДЕЛ/0!",
  "#N/A": "#Н/Д",
  "#NAME?": "#ИМЯ?",
  "#NULL!": "#ПУСТО!",
  "#NUM!": "#ЧИСЛО!",
  "#CALC!": "#ВЫЧИСЛ!",
  "#SPILL!": "#ПЕРЕНОС!",
  "#REQUEST": "#ЗАПРОС",
};
const ENGLISH = new Map(Object.entries(RUSSIAN).map(([error, name]) => [name, error]));

/** How an error is shown to a user of a language. */
export function localErrorName(error: string, locale: string): string {
  return (locale === "ru" && RUSSIAN[error.toUpperCase()]) || error;
}

/** The error that a user calls so, in Russian or in English. */
export function errorNamed(name: string): string | undefined {
  const upper = name.toUpperCase();
  return ENGLISH.get(upper) ?? (RUSSIAN[upper] && upper);
}
