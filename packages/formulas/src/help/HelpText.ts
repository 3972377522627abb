/** What a parameter means to one function. */
type OwnParameters = Readonly<Record<string, readonly [russian: string, english: string]>>;

/**
 * What a function gives, in Russian and in English. A name in braces, such as "{SUM}", is shown in the user's language.
 */
export type HelpText = readonly [russian: string, english: string, parameters?: OwnParameters];

/** By the English names of functions. The old name of a function has the new one in place of texts. */
export type HelpTexts = Readonly<Record<string, HelpText | string>>;
