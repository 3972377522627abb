import type { Numbering, ParagraphNode } from "@zorvy/zizove";
import { LEVEL_COUNT } from "../../lists/listDefinitions.ts";
import { effectiveParagraphProperties } from "../effectiveProperties.ts";
import { cssNameOf, suffixes, wordFormats } from "../html/clipboardHtml.ts";
import { css, points, type Values } from "./tags.ts";

/**
 * The lists of a copy. The elements for lists can't say how labels are made up, nor that a list goes on behind other
 * text, so a style sheet has the levels of each, in the way of word processors.
 */
export class ListSheet {
  readonly #items = new Map<Numbering, { readonly id: string; readonly items: ParagraphNode[] }>();

  /** Takes in the next item, and returns the style by which its element names the list and the level. */
  place(item: ParagraphNode): string {
    const list = item.numberingStyle!;
    if (!this.#items.has(list)) this.#items.set(list, { id: `l${this.#items.size}`, items: [] });
    const { id, items } = this.#items.get(list)!;
    items.push(item);
    return css({ "mso-list": `${id} level${levelOf(item) + 1} lfo1` });
  }

  toString(): string {
    const rules = [...this.#items].flatMap(([list, { id, items }]) =>
      Array.from(
        { length: LEVEL_COUNT },
        (_, level) => `@list ${id}:level${level + 1}{${css(look(list, items, level))}}`,
      ),
    );
    return rules.join("\n");
  }
}

/** The number that an item shows at a level, which is its own or that of one above. */
export function numberAt(item: ParagraphNode, level: number): number {
  const count = item.root.paragraphs?.numberingPathOf(item)?.[level] ?? 1;
  return count - 1 + startOf(item.numberingStyle!, level);
}

/**
 * The indents are those of the first item, which may have its own. Numbers go on from where they are copied, unless
 * they begin again.
 */
function look(list: Numbering, items: readonly ParagraphNode[], level: number): Values {
  const model = items.find((item) => levelOf(item) === level);
  const indent = (side: "start" | "firstLineHanging") =>
    model
      ? effectiveParagraphProperties(model.effectiveStyles).ind[side]
      : (list.getParagraphStyle(`ind.${side}`, level) ?? 0);
  const goesOn = items.every((item) => levelOf(item) >= level);
  const family = list.getCharStyle("rFonts.value", level);
  return {
    "mso-level-number-format": cssNameOf(wordFormats, list.getNumberingStyle("numFmt.val", level)),
    "mso-level-text": quoted(list.getNumberingStyle("lvlText.val", level) ?? ""),
    "mso-level-start-at": `${goesOn ? numberAt(items[0]!, level) : startOf(list, level)}`,
    "mso-level-legal-format": list.getNumberingStyle("isLgl", level) && "yes",
    "mso-level-suffix": cssNameOf(suffixes, list.getNumberingStyle("suff", level)),
    "font-family": family && quoted(family),
    "margin-left": points(indent("start")),
    "text-indent": points(indent("firstLineHanging")),
  };
}

function startOf(list: Numbering, level: number): number {
  return list.getNumberingStyle("start", level) ?? 1;
}

function levelOf({ numberingLevel = 0 }: ParagraphNode): number {
  return numberingLevel;
}

/** A text in a style sheet. Nothing in it can end that. */
function quoted(text: string): string {
  return `"${text.replace(/[^\p{L}\p{N}%.,() -]/gu, (sign) => `\\${sign.codePointAt(0)!.toString(16)} `)}"`;
}
