const SURNAME =
  /^(?:[А-ЯЁ][а-яё]+-)?[А-ЯЁ][а-яё]+(?:([оеё]в|[иы]н)(а|у|ым|е|ой|ою|ы|ых|ыми)?|[сц]к(ий|ого|ому|им|ом|ая|ой|ую|ие|их|ими)|(енко|ых|швили|дзе)|(ук|юк|ян)(а|у|ом|е)?)$/;
/** The sentence has ended before it, or the paragraph begins. */
const SENTENCE_START = /(?:^|[.!?…][»”")]?\s+)[«„"(]*$/;
const INITIAL_BEFORE = /(?:^|[^\p{L}])[А-ЯЁ]\.\s*$/u;
/** Another name, an initial or nothing, as in a table or under a line for signatures. */
const NAME_BEHIND = /^(?:[\s,/]+[А-ЯЁ]|[^\p{L}\d]*$)/u;

const SHORT_WORD = /^[а-яё]{1,4}[бвгджзклмнпрстфхцчшщ]$/i;
/** The sentence goes on behind the full stop. */
const SENTENCE_GOES_ON = /^\.(?:\s+[а-яё\d№]|[,;:)])/;
const NUMBER_BEFORE = /\d\s*$/;
/** Those that stand before names, where the full stop could as well end a sentence. */
const BEFORE_NAMES = /^(?:абз|адм|бульв|вх|гг|дер|изм|исх|мкр|муниц|оф|пасп|пп|рег|эт|юр)$/i;

/** How many letters around a word tell what it is. */
const SURROUNDINGS = 8;

/**
 * Whether a Russian word is a surname or an abbreviation by its shape and its place. Dictionaries have few of them, and
 * contracts are full of them.
 */
export function isNameOrAbbreviation(form: string, text: string, start: number, end: number): boolean {
  const before = () => text.slice(Math.max(start - SURROUNDINGS, 0), start);
  const behind = text.slice(end, end + SURROUNDINGS);
  if (SURNAME.test(form))
    return !SENTENCE_START.test(before()) || INITIAL_BEFORE.test(before()) || NAME_BEHIND.test(behind);
  if (!behind.startsWith(".") || !SHORT_WORD.test(form)) return false;
  return SENTENCE_GOES_ON.test(behind) || NUMBER_BEFORE.test(before()) || BEFORE_NAMES.test(form);
}
