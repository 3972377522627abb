const SURNAME =
  /^(?:[А-ЯЁ][а-яё]+-)?[А-ЯЁ][а-яё]+(?:([оеё]в|[иы]н)(а|у|ым|е|ой|ою|ы|ых|ыми)?|[сц]к(ий|ого|ому|им|ом|ая|ой|ую|ие|их|ими)|(енко|ых|швили|дзе)|(ук|юк|ян)(а|у|ом|е)?)$/;
/** Matches the text before a word at the start of a sentence or paragraph. */
const SENTENCE_START = /(?:^|[.!?…][»”")]?\s+)[«„"(]*$/;
const INITIAL_BEFORE = /(?:^|[^\p{L}])[А-ЯЁ]\.\s*$/u;
/**
 * Matches the text after a surname that stands alone, as in a table or below a signature line, or is followed by
 * another name or an initial.
 */
const NAME_BEHIND = /^(?:[\s,/]+[А-ЯЁ]|[^\p{L}\d]*$)/u;

const SHORT_WORD = /^[а-яё]{1,4}[бвгджзклмнпрстфхцчшщ]$/i;
/** Matches a full stop after which the sentence continues. */
const SENTENCE_GOES_ON = /^\.(?:\s+[а-яё\d№]|[,;:)])/;
const NUMBER_BEFORE = /\d\s*$/;
/** Abbreviations used before names, where the full stop could also end a sentence. */
const BEFORE_NAMES = /^(?:абз|адм|бульв|вх|гг|дер|изм|исх|мкр|муниц|оф|пасп|пп|рег|эт|юр)$/i;

/** Number of characters around a word that are examined. */
const SURROUNDINGS = 8;

/**
 * Whether a Russian word is a surname or an abbreviation, judging by its form and context. Contracts contain many of
 * them, dictionaries few.
 */
export function isNameOrAbbreviation(form: string, text: string, start: number, end: number): boolean {
  const before = () => text.slice(Math.max(start - SURROUNDINGS, 0), start);
  const after = text.slice(end, end + SURROUNDINGS);
  if (SURNAME.test(form))
    return !SENTENCE_START.test(before()) || INITIAL_BEFORE.test(before()) || NAME_BEHIND.test(after);
  if (!after.startsWith(".") || !SHORT_WORD.test(form)) return false;
  return SENTENCE_GOES_ON.test(after) || NUMBER_BEFORE.test(before()) || BEFORE_NAMES.test(form);
}
