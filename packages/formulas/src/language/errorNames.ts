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

/** The error that a user calls so. English names go for everybody. */
export function errorNamed(name: string): string {
  return ENGLISH.get(name.toUpperCase()) ?? name.toUpperCase();
}
