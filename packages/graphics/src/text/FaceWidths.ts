import type { StyleKey } from "../fonts/catalogue/styleKey.ts";
import { fontRuler } from "./FontRuler.ts";

/**
 * Characters whose width doesn't depend on their neighbours. Others must be measured together with the text around
 * them.
 */
const independent =
  /^(?!\p{M})[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{Script=Armenian}\p{Script=Georgian}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Common}\uAC00-\uD7A3\uE000-\uF8FF]$/u;

/**
 * Chinese and Japanese characters are square in every font, and keep this width on a computer without a font for them.
 */
const square = /^[\u3000-\u3029\u3041-\u3096\u30A1-\u30FF\u3400-\u4DBF\u4E00-\u9FFF\uFF01-\uFF60]$/;

/** The widths of a face's characters, in ems. Each is measured once, and added up for a text. */
export class FaceWidths {
  /** By code unit. NaN for characters that can't be measured alone, so that sums with them are NaN, too. */
  readonly #characters = new Map<number, number>();
  readonly #texts = new Map<string, number>();

  constructor(
    readonly family: string,
    private readonly key: StyleKey,
  ) {}

  widthOf(text: string): number {
    let width = 0;
    for (let index = 0; index < text.length; index++) {
      const unit = text.charCodeAt(index);
      width += this.#characters.get(unit) ?? this.#measureCharacter(unit);
    }
    return Number.isNaN(width) ? this.#measureText(text) : width;
  }

  forget(): void {
    this.#characters.clear();
    this.#texts.clear();
  }

  #measureCharacter(unit: number): number {
    const character = String.fromCharCode(unit);
    let width = Number.NaN;
    if (square.test(character)) width = 1;
    else if (independent.test(character)) width = fontRuler.measureWidth(this.family, this.key, character);
    this.#characters.set(unit, width);
    return width;
  }

  #measureText(text: string): number {
    let width = this.#texts.get(text);
    if (width === undefined) {
      width = fontRuler.measureWidth(this.family, this.key, text);
      this.#texts.set(text, width);
    }
    return width;
  }
}
