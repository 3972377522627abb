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

/** Returns the name of an error in a language. */
export function localErrorName(error: string, locale: string): string {
  return (locale === "ru" && RUSSIAN[error.toUpperCase()]) || error;
}

/** Returns the error with this Russian or English name, or `undefined`. */
export function errorNamed(name: string): string | undefined {
  const upper = name.toUpperCase();
  return ENGLISH.get(upper) ?? (RUSSIAN[upper] && upper);
}
