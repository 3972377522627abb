import { formatKindOf } from "@zorvy/formulas";

/** The low bits of a language's number, which all kinds of English share. */
const [LANGUAGE, ENGLISH] = [0x3ff, 9];
const LITERAL_OR_SEPARATOR = /"[^"]*"|\[[^\]]*\]|\\.|[.,\u00a0\u202f]|(?<=#) (?=#)/g;
/** LibreOffice's own letters for the day of the week, which lead with four of them to what comes next. */
const LITERAL_OR_WEEKDAY = /"[^"]*"|\[[^\]]*\]|\\.|N{2,4}/g;
const weekdays = new Map([
  ["NN", "DDD"],
  ["NNN", "DDDD"],
  ["NNNN", 'DDDD", "'],
]);

/**
 * The number format in an `sdnum`, which names the program's language, that of the format, or 0 if it is the same, and
 * its code.
 */
export function readSdnum(text: string | null): string | undefined {
  const [, program, own, written] = /^(\d*);(\d*);(.+)$/s.exec(text ?? "") ?? [];
  if (!written) return undefined;
  const code = written.replace(LITERAL_OR_WEEKDAY, (part) => weekdays.get(part) ?? part);
  const isEnglish = ((Number(own) || Number(program)) & LANGUAGE) === ENGLISH;
  const kind = formatKindOf(code);
  // The points and commas of dates stand there as they are, but for the one behind the seconds.
  if (kind === "date" || kind === "time") return code.replace(/(?<=S),(?=0)/gi, ".");
  if (isEnglish || !/[\u00a0\u202f .]##|0,[0#?]/.test(code)) return code;
  return code.replace(LITERAL_OR_SEPARATOR, (part) => (part.length > 1 ? part : part === "," ? "." : ","));
}
