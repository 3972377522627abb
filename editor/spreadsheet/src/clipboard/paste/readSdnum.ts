import { formatKindOf } from "@zorvy/formulas";

/** The bits of a language id for the language without the country, and their value for English. */
const [LANGUAGE, ENGLISH] = [0x3ff, 9];
const LITERAL_OR_SEPARATOR = /"[^"]*"|\[[^\]]*\]|\\.|[.,\u00a0\u202f]|(?<=#) (?=#)/g;
/** LibreOffice has its own codes for weekdays. With four letters, a separator follows the name. */
const LITERAL_OR_WEEKDAY = /"[^"]*"|\[[^\]]*\]|\\.|N{2,4}/g;
const weekdays = new Map([
  ["NN", "DDD"],
  ["NNN", "DDDD"],
  ["NNNN", 'DDDD", "'],
]);

/**
 * Returns the number format of an `sdnum`, which consists of the language id of the program, that of the format (0 if
 * it is the same) and the code of the format.
 */
export function readSdnum(text: string | null): string | undefined {
  const [, program, own, written] = /^(\d*);(\d*);(.+)$/s.exec(text ?? "") ?? [];
  if (!written) return undefined;
  const code = written.replace(LITERAL_OR_WEEKDAY, (part) => weekdays.get(part) ?? part);
  const isEnglish = ((Number(own) || Number(program)) & LANGUAGE) === ENGLISH;
  const kind = formatKindOf(code);
  // Dates keep their dots and commas, except for the comma before fractions of a second.
  if (kind === "date" || kind === "time") return code.replace(/(?<=S),(?=0)/gi, ".");
  if (isEnglish || !/[\u00a0\u202f .]##|0,[0#?]/.test(code)) return code;
  return code.replace(LITERAL_OR_SEPARATOR, (part) => (part.length > 1 ? part : part === "," ? "." : ","));
}
