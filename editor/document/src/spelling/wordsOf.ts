import { isBritish, languageOfText } from "@zorvy/i18n";
import { type ModelTreeNode, TextIdentity, type TextNode } from "@zorvy/zizove";
import type { PlainText } from "../places/PlainText.ts";
import { SpellcheckLanguage } from "./engine/SpellcheckEngine.ts";
import { isNameOrAbbreviation } from "./isNameOrAbbreviation.ts";

/** A word that can be checked. */
export interface Word {
  readonly start: number;
  readonly end: number;
  /** As dictionaries write it. */
  readonly form: string;
  readonly lang: SpellcheckLanguage;
}

const WITHOUT_SPACES = /[^\s\0]+/g;
/** Of a site, a mailbox or a file. */
const ADDRESS = /:\/\/|[@\\]|[a-z\d]\.[a-z]{2}|\.рф(?!\p{L})/iu;
const WORD = /[\p{L}\p{M}\p{N}_\u00ad]+(?:['’-][\p{L}\p{M}\p{N}_\u00ad]+)*/gu;
const CHECKABLE = /^[a-zа-яё'-]{2,60}$/i;
/** Dictionaries know few of them, and contracts are full of them. */
const ABBREVIATION = /^[A-ZА-ЯЁ]{2,6}$/;

const scripts = {
  [SpellcheckLanguage.English]: "Latn",
  [SpellcheckLanguage.British]: "Latn",
  [SpellcheckLanguage.Russian]: "Cyrl",
} as const;

/** The Russian and English words of a paragraph, but for those that its author has excepted from checking. */
export function wordsOf(source: PlainText): Word[] {
  const words: Word[] = [];
  for (const { 0: piece, index: offset } of source.text.matchAll(WITHOUT_SPACES)) {
    if (ADDRESS.test(piece)) continue;
    for (const { 0: compound, index } of piece.matchAll(WORD)) {
      // "PDF-файл" is a word of each language.
      const isMixed = /[a-z]/i.test(compound) && /[а-я]/i.test(compound) && !/\d/.test(compound);
      let start = offset + index;
      for (const written of isMixed ? compound.split(/['’-]/) : [compound]) {
        const word = toWord(written, start);
        if (word && !isExcepted(word, source) && !isNameOrAbbreviation(word.form, source.text, start, word.end))
          words.push({ ...word, lang: dictionaryFor(word.form, source.stretchesOf(word.start, word.end)[0]!.node) });
        start += written.length + 1;
      }
    }
  }
  return words;
}

/** A word without its stresses and soft hyphens. */
export function formOf(written: string): string {
  return written
    .normalize()
    .replace(/\u00ad|\u0301/g, "")
    .replaceAll("’", "'");
}

/** A stray letter of the other alphabet is a slip, and leaves the word in its language. */
export function languageOf(form: string): SpellcheckLanguage {
  const isRussian = form.replace(/[^а-яё]/gi, "").length >= form.replace(/[^a-z]/gi, "").length;
  return isRussian ? SpellcheckLanguage.Russian : SpellcheckLanguage.English;
}

/** The language of a word in a text, whose mark tells one English from the other. */
export function dictionaryFor(form: string, node: ModelTreeNode): SpellcheckLanguage {
  const lang = languageOf(form);
  const isOther = lang === SpellcheckLanguage.English && TextIdentity.is(node) && isBritish(node.lang);
  return isOther ? SpellcheckLanguage.British : lang;
}

function toWord(written: string, start: number): Word | undefined {
  const form = formOf(written);
  if (!CHECKABLE.test(form) || ABBREVIATION.test(form)) return undefined;
  return { start, end: start + written.length, form, lang: languageOf(form) };
}

function isExcepted({ start, end, lang }: Word, source: PlainText): boolean {
  return source
    .stretchesOf(start, end)
    .some(({ node }) => TextIdentity.is(node) && (node.noProof || isForeign(node, lang)));
}

function isForeign(node: TextNode, lang: SpellcheckLanguage): boolean {
  return (languageOfText(scripts[lang], node.lang) ?? lang) !== lang;
}

/** Whether a paragraph has words of a language that no dictionary is for. */
export function hasForeignWords(source: PlainText): boolean {
  return source
    .stretchesOf(0, source.text.length)
    .some(
      ({ node }) =>
        TextIdentity.is(node) &&
        !node.noProof &&
        /\p{L}{2}/u.test(node.value) &&
        isForeign(node, languageOf(node.value)),
    );
}
