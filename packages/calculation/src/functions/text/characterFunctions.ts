/*
 * Converts between characters and their codes, changes letter case and width, and cleans or
 * encodes text. CHAR and CODE look up a table of 256 characters that depends on the locale of the
 * context and is decoded on first use. Failures are returned as value errors.
 */
import { VALUE_ERROR } from "../../values/FormulaError.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

/** The character set for CHAR and CODE by language. Other languages use windows-1252. */
const ENCODINGS: Readonly<Record<string, string>> = { ru: "windows-1251", kk: "windows-1251", tr: "windows-1254" };
/**
 * Keyed by encoding, not by language, so ru and kk share a table.
 */
const tables = new Map<string, string>();

function charactersOf(locale: string): string {
  const encoding = ENCODINGS[locale] ?? "windows-1252";
  // Decodes the bytes 0 to 255 in order, so that a character's index is its code.
  if (!tables.has(encoding)) tables.set(encoding, new TextDecoder(encoding).decode(Uint8Array.from(Array(256).keys())));
  return tables.get(encoding)!;
}

/** The half-width forms of Japanese characters, by their full-width forms. Voicing marks are separate characters. */
const narrowSigns = new Map(
  Array.from({ length: 0xff9f - 0xff61 + 1 }, (_, at) => String.fromCharCode(0xff61 + at)).map((sign) => [
    sign.normalize("NFKC"),
    sign,
  ]),
);

/**
 * Full-width signs lie 0xfee0 above their ASCII forms. Japanese characters are decomposed first,
 * so ガ becomes カ and a voicing mark, which are then looked up separately.
 */
function toNarrow(text: string): string {
  return text
    .replace(/[！-～]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
    .replace(/[\u3000-\u30ff]/g, (sign) =>
      sign === "\u3000" ? " " : sign.normalize("NFD").replace(/./g, (part) => narrowSigns.get(part) ?? part),
    );
}

export const characterFunctions: FunctionGroup = {
  plain: {
    ASC: toNarrow,
    CLEAN: (text: string) => text.replace(/[\0-\x1f]/g, ""),
    // A lone surrogate would make encodeURIComponent throw, so it is replaced first. The second
    // step covers signs that encodeURIComponent leaves alone: "!" becomes %21.
    ENCODEURL: (text: string) =>
      encodeURIComponent(text.toWellFormed()).replace(/[!'()*]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`),
    UNICHAR: (number: number) => {
      const code = Math.trunc(number);
      // Surrogates are halves of characters, and fromCodePoint throws above 0x10ffff.
      const isCharacter = code > 0 && code <= 0x10ffff && !(code >= 0xd800 && code < 0xe000);
      return isCharacter ? String.fromCodePoint(code) : VALUE_ERROR;
    },
    UNICODE: (text: string) => text.codePointAt(0) ?? VALUE_ERROR,
  },
  contextual: {
    // A code above 255 finds no character and falls through to the error.
    CHAR: ({ locale }, number: number) => (number >= 1 && charactersOf(locale)[Math.trunc(number)]) || VALUE_ERROR,
    CODE: ({ locale }, text: string) => {
      if (text === "") return VALUE_ERROR;
      const code = charactersOf(locale).indexOf(text[0]!);
      // Characters outside the table get the code of a question mark, 63.
      return code < 0 ? "?".charCodeAt(0) : code;
    },
    LOWER: ({ locale }, text: string) => text.toLocaleLowerCase(locale),
    // Any sign that is not a letter starts a new word, so "it's" becomes "It'S".
    PROPER: ({ locale }, text: string) =>
      text.replace(/\p{L}+/gu, (word) => word[0]!.toLocaleUpperCase(locale) + word.slice(1).toLocaleLowerCase(locale)),
    UPPER: ({ locale }, text: string) => text.toLocaleUpperCase(locale),
  },
};
