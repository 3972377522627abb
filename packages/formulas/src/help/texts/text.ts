/*
 * Holds the Russian and English help for the text functions of a spreadsheet, as plain data with
 * no logic of its own. Each function name leads to a tuple whose order carries the meaning:
 * Russian description first, English second, then optionally an object with notes on single
 * arguments, which repeat the same Russian and English order. Nothing in a tuple labels its
 * language, so swapped strings would still be strings and would show the wrong language to a
 * reader that goes by position. The import is type-only and leaves nothing behind at run time.
 */
import type { HelpTexts } from "../HelpText.ts";

/**
 * Names in braces, such as {FIND} in FINDB, are keys of this same table and stay in English in the
 * Russian text too, so renaming a key means changing the texts that mention it. The byte variants
 * give only their difference and leave the rules on case and wildcards to the function they point
 * to. Argument notes are partial: FIND explains `start` alone, and LEFT has no third element.
 * Where counting begins at 1 the note says so: MID on "abcd" with start 2 and count 2 gives "bc".
 * TEXTJOIN uses single quotes because its notes contain double quotes.
 */
export const text: HelpTexts = {
  ARRAYTOTEXT: ["Все значения диапазона одним текстом.", "All values of a range as one text."],
  ASC: [
    "Меняет широкие знаки восточных языков на узкие.",
    "Turns the full-width characters of East Asian texts into half-width ones.",
  ],
  CHAR: [
    "Знак с данным кодом.",
    "The character with a code.",
    { number: ["Код от 1 до 255.", "A code from 1 to 255."] },
  ],
  CLEAN: ["Текст без знаков, которые не печатаются.", "A text without characters that can’t be printed."],
  CODE: ["Код первого знака текста.", "The code of a text’s first character."],
  CONCAT: ["Соединяет тексты, в том числе из диапазонов.", "Joins texts, also those of ranges."],
  CONCATENATE: ["Соединяет тексты.", "Joins texts."],
  DOLLAR: ["Число как сумма денег, текстом.", "A number as an amount of money, as text."],
  ENCODEURL: ["Текст, готовый для адреса в интернете.", "A text made fit for a web address."],
  EXACT: ["ИСТИНА, если тексты совпадают до буквы.", "TRUE if two texts are the same, also in case."],
  FIND: [
    "Место текста в другом тексте. Большие и малые буквы различаются.",
    "The place of a text within another. Case counts.",
    { start: ["С которого знака искать. Без него — с 1-го.", "The character to search from; the first if left out."] },
  ],
  FINDB: [
    "То же, что {FIND}, но место в байтах.",
    "The same as {FIND}, but in bytes.",
    { start: ["С которого байта искать. Без него — с 1-го.", "The byte to search from; the first if left out."] },
  ],
  FIXED: [
    "Число с нужным количеством знаков после запятой, текстом.",
    "A number with so many decimal places, as text.",
  ],
  LEFT: ["Первые знаки текста.", "The first characters of a text."],
  LEFTB: ["Первые байты текста.", "The first bytes of a text."],
  LEN: ["Число знаков в тексте.", "The number of characters in a text."],
  LENB: ["Число байтов в тексте.", "The number of bytes in a text."],
  LOWER: ["Текст малыми буквами.", "A text in lower case."],
  MID: [
    "Часть текста с данного места.",
    "A part of a text from a place on.",
    {
      start: ["С которого знака начать, считая с 1.", "The character to start at, from 1."],
      count: ["Сколько знаков взять.", "How many characters to take."],
    },
  ],
  MIDB: [
    "Часть текста с данного байта.",
    "A part of a text from a byte on.",
    {
      start: ["С которого байта начать, считая с 1.", "The byte to start at, from 1."],
      bytes: ["Сколько байтов взять.", "How many bytes to take."],
    },
  ],
  NUMBERVALUE: [
    "Число, записанное текстом, с любыми разделителями.",
    "The number that a text stands for, with any separators.",
    { decimal: ["Знак перед дробной частью.", "The sign before the decimals."] },
  ],
  PROPER: ["Каждое слово с большой буквы.", "Each word with a capital letter."],
  REPLACE: [
    "Заменяет часть текста по её месту. Чтобы заменить слово, нужна {SUBSTITUTE}.",
    "Replaces a part of a text by its place. To replace a word, use {SUBSTITUTE}.",
    {
      old: ["Исходный текст.", "The text to change."],
      start: ["С которого знака заменять, считая с 1.", "The character to start at, from 1."],
      count: ["Сколько знаков заменить.", "How many characters to replace."],
    },
  ],
  REPLACEB: [
    "То же, что {REPLACE}, но место в байтах.",
    "The same as {REPLACE}, but in bytes.",
    {
      old: ["Исходный текст.", "The text to change."],
      start: ["С которого байта заменять, считая с 1.", "The byte to start at, from 1."],
      bytes: ["Сколько байтов заменить.", "How many bytes to replace."],
    },
  ],
  REPT: ["Повторяет текст.", "Repeats a text."],
  RIGHT: ["Последние знаки текста.", "The last characters of a text."],
  RIGHTB: ["Последние байты текста.", "The last bytes of a text."],
  SEARCH: [
    "Место текста в другом тексте. Большие и малые буквы равны, ? и * заменяют любые знаки.",
    "The place of a text within another. Case doesn’t count, and ? and * stand for any characters.",
    { start: ["С которого знака искать. Без него — с 1-го.", "The character to search from; the first if left out."] },
  ],
  SEARCHB: [
    "То же, что {SEARCH}, но место в байтах.",
    "The same as {SEARCH}, but in bytes.",
    { start: ["С которого байта искать. Без него — с 1-го.", "The byte to search from; the first if left out."] },
  ],
  SUBSTITUTE: [
    "Заменяет один текст другим.",
    "Replaces one text with another.",
    {
      text: ["Где заменять.", "The text to change."],
      instance: ["Которое вхождение заменить. Без него — все.", "Which occurrence to replace; all if left out."],
    },
  ],
  T: ["Текст, если значение — текст, иначе пустой текст.", "A value if it is text, or else an empty text."],
  TEXT: [
    "Число или дата в нужном формате, текстом.",
    "A number or a date in a format, as text.",
    { value: ["Число, дата или ячейка.", "A number, a date or a cell."] },
  ],
  TEXTAFTER: [
    "Часть текста после разделителя.",
    "The part of a text behind a delimiter.",
    { match_mode: ["1 — не различать большие и малые буквы.", "1 if case doesn’t count."] },
  ],
  TEXTBEFORE: [
    "Часть текста перед разделителем.",
    "The part of a text before a delimiter.",
    { match_mode: ["1 — не различать большие и малые буквы.", "1 if case doesn’t count."] },
  ],
  TEXTJOIN: [
    "Соединяет тексты через разделитель.",
    "Joins texts with a delimiter between them.",
    { delimiter: ['Что поставить между текстами: ", ".', 'What to put between the texts: ", ".'] },
  ],
  TEXTSPLIT: [
    "Раскладывает текст по ячейкам.",
    "Splits a text into cells.",
    { match_mode: ["1 — не различать большие и малые буквы.", "1 if case doesn’t count."] },
  ],
  TRIM: ["Текст без лишних пробелов.", "A text without needless spaces."],
  UNICHAR: [
    "Знак с данным кодом Юникода.",
    "The character with a Unicode number.",
    { number: ["Код Юникода.", "A Unicode number."] },
  ],
  UNICODE: ["Код Юникода первого знака.", "The Unicode number of a text’s first character."],
  UPPER: ["Текст большими буквами.", "A text in upper case."],
  VALUE: [
    "Число, записанное текстом, как настоящее число.",
    "A real number for one that is a text.",
    { text: ["Число, дата или время текстом.", "A number, a date or a time as text."] },
  ],
  VALUETOTEXT: ["Любое значение как текст.", "Any value as text."],
};
