/*
 * Supplies a table of text-function help in which the English descriptions are mostly full
 * statements of what a function returns, converts or replaces. Its function names, argument keys
 * and Russian strings equal those of `text`, while much of the English wording differs. Neither
 * table is built from the other, so an edit here, even to a shared Russian string, doesn't reach
 * `text`. Entries are read by position: Russian, English, then the optional argument notes, each
 * again a Russian and English pair. A new entry therefore needs both languages in that order, even
 * if it has no argument notes.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Argument keys belong to their own function, even where the notes agree: the text to change is
 * `old` in REPLACE but `text` in SUBSTITUTE, and a length is `count` in MID but `bytes` in MIDB.
 * REPLACE points to SUBSTITUTE because one works by position and the other by content: on "abab",
 * REPLACE with start 2, count 1 and "x" gives "axab", while SUBSTITUTE of "b" by "x" gives "axax",
 * as leaving out `instance` replaces every occurrence. The English `match_mode` notes give both
 * values and the default, 0, which keeps the search case-sensitive; 1 ignores case.
 */
export const textHelp: HelpTexts = {
  ARRAYTOTEXT: ["Все значения диапазона одним текстом.", "Returns all values of a range as a single text."],
  ASC: [
    "Меняет широкие знаки восточных языков на узкие.",
    "Converts full-width characters of East Asian text to half-width characters.",
  ],
  CHAR: [
    "Знак с данным кодом.",
    "Returns the character for a code.",
    { number: ["Код от 1 до 255.", "A code from 1 to 255."] },
  ],
  CLEAN: ["Текст без знаков, которые не печатаются.", "Removes non-printable characters from text."],
  CODE: ["Код первого знака текста.", "Returns the code of the first character in a text."],
  CONCAT: ["Соединяет тексты, в том числе из диапазонов.", "Joins text from several values and ranges."],
  CONCATENATE: ["Соединяет тексты.", "Joins several texts into one."],
  DOLLAR: ["Число как сумма денег, текстом.", "Converts a number to text in currency format."],
  ENCODEURL: ["Текст, готовый для адреса в интернете.", "Encodes text for use in a web address."],
  EXACT: ["ИСТИНА, если тексты совпадают до буквы.", "Returns TRUE if two texts are identical. Case-sensitive."],
  FIND: [
    "Место текста в другом тексте. Большие и малые буквы различаются.",
    "Returns the position of one text within another. Case-sensitive.",
    { start: ["С которого знака искать. Без него — с 1-го.", "The position to start searching from; 1 if omitted."] },
  ],
  FINDB: [
    "То же, что {FIND}, но место в байтах.",
    "Like {FIND}, but counts bytes.",
    { start: ["С которого байта искать. Без него — с 1-го.", "The byte to start searching from; 1 if omitted."] },
  ],
  FIXED: [
    "Число с нужным количеством знаков после запятой, текстом.",
    "Converts a number to text with a fixed number of decimal places.",
  ],
  LEFT: ["Первые знаки текста.", "Returns the first characters of a text."],
  LEFTB: ["Первые байты текста.", "Returns the first bytes of a text."],
  LEN: ["Число знаков в тексте.", "Returns the number of characters in a text."],
  LENB: ["Число байтов в тексте.", "Returns the number of bytes in a text."],
  LOWER: ["Текст малыми буквами.", "Converts text to lowercase."],
  MID: [
    "Часть текста с данного места.",
    "Returns characters from the middle of a text.",
    {
      start: ["С которого знака начать, считая с 1.", "The position of the first character, starting at 1."],
      count: ["Сколько знаков взять.", "The number of characters to return."],
    },
  ],
  MIDB: [
    "Часть текста с данного байта.",
    "Returns bytes from the middle of a text.",
    {
      start: ["С которого байта начать, считая с 1.", "The position of the first byte, starting at 1."],
      bytes: ["Сколько байтов взять.", "The number of bytes to return."],
    },
  ],
  NUMBERVALUE: [
    "Число, записанное текстом, с любыми разделителями.",
    "Converts text to a number, with custom separators.",
    { decimal: ["Знак перед дробной частью.", "The decimal separator."] },
  ],
  PROPER: ["Каждое слово с большой буквы.", "Capitalises the first letter of each word."],
  REPLACE: [
    "Заменяет часть текста по её месту. Чтобы заменить слово, нужна {SUBSTITUTE}.",
    "Replaces characters at a given position in a text. To replace specific text, use {SUBSTITUTE}.",
    {
      old: ["Исходный текст.", "The text to change."],
      start: ["С которого знака заменять, считая с 1.", "The position of the first character, starting at 1."],
      count: ["Сколько знаков заменить.", "The number of characters to replace."],
    },
  ],
  REPLACEB: [
    "То же, что {REPLACE}, но место в байтах.",
    "Like {REPLACE}, but counts bytes.",
    {
      old: ["Исходный текст.", "The text to change."],
      start: ["С которого байта заменять, считая с 1.", "The position of the first byte, starting at 1."],
      bytes: ["Сколько байтов заменить.", "The number of bytes to replace."],
    },
  ],
  REPT: ["Повторяет текст.", "Repeats text a number of times."],
  RIGHT: ["Последние знаки текста.", "Returns the last characters of a text."],
  RIGHTB: ["Последние байты текста.", "Returns the last bytes of a text."],
  SEARCH: [
    "Место текста в другом тексте. Большие и малые буквы равны, ? и * заменяют любые знаки.",
    "Returns the position of one text within another. Not case-sensitive; supports the wildcards ? and *.",
    { start: ["С которого знака искать. Без него — с 1-го.", "The position to start searching from; 1 if omitted."] },
  ],
  SEARCHB: [
    "То же, что {SEARCH}, но место в байтах.",
    "Like {SEARCH}, but counts bytes.",
    { start: ["С которого байта искать. Без него — с 1-го.", "The byte to start searching from; 1 if omitted."] },
  ],
  SUBSTITUTE: [
    "Заменяет один текст другим.",
    "Replaces specific text in another text.",
    {
      text: ["Где заменять.", "The text to change."],
      instance: ["Которое вхождение заменить. Без него — все.", "The occurrence to replace; all if omitted."],
    },
  ],
  T: ["Текст, если значение — текст, иначе пустой текст.", "Returns a value if it is text, otherwise an empty text."],
  TEXT: [
    "Число или дата в нужном формате, текстом.",
    "Converts a number or date to text in a given format.",
    { value: ["Число, дата или ячейка.", "A number, a date, or a cell that contains one."] },
  ],
  TEXTAFTER: [
    "Часть текста после разделителя.",
    "Returns the text after a delimiter.",
    {
      match_mode: [
        "1 — не различать большие и малые буквы.",
        "0 for a case-sensitive search, 1 to ignore case; 0 if omitted.",
      ],
    },
  ],
  TEXTBEFORE: [
    "Часть текста перед разделителем.",
    "Returns the text before a delimiter.",
    {
      match_mode: [
        "1 — не различать большие и малые буквы.",
        "0 for a case-sensitive search, 1 to ignore case; 0 if omitted.",
      ],
    },
  ],
  TEXTJOIN: [
    "Соединяет тексты через разделитель.",
    "Joins text from several values, with a delimiter between them.",
    { delimiter: ['Что поставить между текстами: ", ".', 'The text to insert between the values: ", ".'] },
  ],
  TEXTSPLIT: [
    "Раскладывает текст по ячейкам.",
    "Splits text into rows and columns.",
    {
      match_mode: [
        "1 — не различать большие и малые буквы.",
        "0 for a case-sensitive search, 1 to ignore case; 0 if omitted.",
      ],
    },
  ],
  TRIM: ["Текст без лишних пробелов.", "Removes unnecessary spaces from text."],
  UNICHAR: [
    "Знак с данным кодом Юникода.",
    "Returns the character for a Unicode code point.",
    { number: ["Код Юникода.", "A Unicode code point."] },
  ],
  UNICODE: ["Код Юникода первого знака.", "Returns the Unicode code point of the first character in a text."],
  UPPER: ["Текст большими буквами.", "Converts text to uppercase."],
  VALUE: [
    "Число, записанное текстом, как настоящее число.",
    "Converts text to a number.",
    { text: ["Число, дата или время текстом.", "A number, a date or a time as text."] },
  ],
  VALUETOTEXT: ["Любое значение как текст.", "Converts any value to text."],
};
