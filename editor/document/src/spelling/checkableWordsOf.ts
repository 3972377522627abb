import { isBritish, languageOfText } from "@zorvy/i18n";
import { type ModelTreeNode, TextIdentity, type TextNode } from "@zorvy/zizove";
import type { PlainText } from "../positions/PlainText.ts";
import { SpellcheckLanguage } from "./engine/SpellcheckEngine.ts";
import { isNameOrAbbreviation } from "./isNameOrAbbreviation.ts";

/** A word that can be checked. */
export interface CheckableWord {
  readonly start: number;
  readonly end: number;
  /** The word in the spelling that dictionaries use. */
  readonly form: string;
  readonly lang: SpellcheckLanguage;
}

const WITHOUT_SPACES = /[^\s\0]+/g;
/** Matches web addresses, email addresses and file names. */
const ADDRESS = /:\/\/|[@\\]|[a-z\d]\.[a-z]{2}|\.рф(?!\p{L})/iu;
const WORD = /[\p{L}\p{M}\p{N}_\u00ad]+(?:['’-][\p{L}\p{M}\p{N}_\u00ad]+)*/gu;
const CHECKABLE = /^[a-zа-яё'-]{2,60}$/i;
/** Abbreviations aren't checked: contracts contain many of them, dictionaries few. */
const ABBREVIATION = /^[A-ZА-ЯЁ]{2,6}$/;

const scripts = {
  [SpellcheckLanguage.English]: "Latn",
  [SpellcheckLanguage.British]: "Latn",
  [SpellcheckLanguage.Russian]: "Cyrl",
} as const;

/** Returns the Russian and English words of a paragraph, except those excluded from the spelling check. */
export function checkableWordsOf(source: PlainText): CheckableWord[] {
  const words: CheckableWord[] = [];
  for (const { 0: piece, index: offset } of source.text.matchAll(WITHOUT_SPACES)) {
    if (ADDRESS.test(piece)) continue;
    for (const { 0: compound, index } of piece.matchAll(WORD)) {
      // The parts of a compound such as "PDF-файл" are checked in different languages.
      const isMixed = /[a-z]/i.test(compound) && /[а-я]/i.test(compound) && !/\d/.test(compound);
      let start = offset + index;
      for (const written of isMixed ? compound.split(/['’-]/) : [compound]) {
        const word = toWord(written, start);
        if (word && !isExcepted(word, source) && !isNameOrAbbreviation(word.form, source.text, start, word.end))
          words.push({ ...word, lang: dictionaryFor(word.form, source.nodeRangesOf(word.start, word.end)[0]!.node) });
        start += written.length + 1;
      }
    }
  }
  return words;
}

/** Returns a word without stress marks and soft hyphens. */
export function dictionaryFormOf(written: string): string {
  return written
    .normalize()
    .replace(/\u00ad|\u0301/g, "")
    .replaceAll("’", "'");
}

/** Returns the language that most letters belong to. A single letter of the other alphabet is a mistake. */
export function spellingLanguageOf(form: string): SpellcheckLanguage {
  const isRussian = form.replace(/[^а-яё]/gi, "").length >= form.replace(/[^a-z]/gi, "").length;
  return isRussian ? SpellcheckLanguage.Russian : SpellcheckLanguage.English;
}

/**
 * Returns the language of a word in a text. The language of the text node distinguishes British from American English.
 */
export function dictionaryFor(form: string, node: ModelTreeNode): SpellcheckLanguage {
  const lang = spellingLanguageOf(form);
  const isOther = lang === SpellcheckLanguage.English && TextIdentity.is(node) && isBritish(node.lang);
  return isOther ? SpellcheckLanguage.British : lang;
}

function toWord(written: string, start: number): CheckableWord | undefined {
  const form = dictionaryFormOf(written);
  if (!CHECKABLE.test(form) || ABBREVIATION.test(form)) return undefined;
  return { start, end: start + written.length, form, lang: spellingLanguageOf(form) };
}

function isExcepted({ start, end, lang }: CheckableWord, source: PlainText): boolean {
  return source
    .nodeRangesOf(start, end)
    .some(({ node }) => TextIdentity.is(node) && (node.noProof || isForeign(node, lang)));
}

function isForeign(node: TextNode, lang: SpellcheckLanguage): boolean {
  return (languageOfText(scripts[lang], node.lang) ?? lang) !== lang;
}

/** Whether a paragraph contains words in a language without a dictionary. */
export function hasForeignWords(source: PlainText): boolean {
  return source
    .nodeRangesOf(0, source.text.length)
    .some(
      ({ node }) =>
        TextIdentity.is(node) &&
        !node.noProof &&
        /\p{L}{2}/u.test(node.value) &&
        isForeign(node, spellingLanguageOf(node.value)),
    );
}
