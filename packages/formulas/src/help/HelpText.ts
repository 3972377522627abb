/** Descriptions of parameters that are specific to a function. */
type OwnParameters = Readonly<Record<string, readonly [russian: string, english: string]>>;

/**
 * The description of a function in Russian and English. The name of a function in braces, such as "{SUM}", is
 * translated to the user's language.
 */
export type HelpText = readonly [russian: string, english: string, parameters?: OwnParameters];

/** Descriptions by the English names of functions. Instead of a description, an outdated name has the current one. */
export type HelpTexts = Readonly<Record<string, HelpText | string>>;
