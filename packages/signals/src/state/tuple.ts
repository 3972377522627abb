/** Returns its arguments as a tuple: `tuple(1, "a")` is a `[number, string]`. */
export const tuple = <Values extends unknown[]>(...values: Values): Values => values;
