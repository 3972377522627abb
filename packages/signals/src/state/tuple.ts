/** Returns its arguments as a list of just these types: `tuple(1, "a")` is a `[number, string]`. */
export const tuple = <Values extends unknown[]>(...values: Values): Values => values;
