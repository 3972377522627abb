import type { Numbering, ParagraphNode } from "@zorvy/zizove";
import { LEVEL_COUNT } from "../../lists/listDefinitions.ts";
import { effectiveParagraphProperties } from "../effectiveProperties.ts";
import { cssNameOf, htmlNumberFormats, suffixes } from "../html/clipboardHtml.ts";
import { cssDeclarations, cssPoints, type TagValues } from "./tags.ts";

/**
 * The style sheet for the lists in copied HTML. HTML lists support neither custom labels nor continuing after other
 * text, so the levels of each list are defined in the format of word processors.
 */
export class ListSheet {
  readonly #items = new Map<Numbering, { readonly id: string; readonly items: ParagraphNode[] }>();

  /** Adds the next item, and returns the style by which its element refers to the list and level. */
  place(item: ParagraphNode): string {
    const list = item.numberingStyle!;
    if (!this.#items.has(list)) this.#items.set(list, { id: `l${this.#items.size}`, items: [] });
    const { id, items } = this.#items.get(list)!;
    items.push(item);
    return cssDeclarations({ "mso-list": `${id} level${levelOf(item) + 1} lfo1` });
  }

  toString(): string {
    const rules = [...this.#items].flatMap(([list, { id, items }]) =>
      Array.from(
        { length: LEVEL_COUNT },
        (_, level) => `@list ${id}:level${level + 1}{${cssDeclarations(levelPropertiesOf(list, items, level))}}`,
      ),
    );
    return rules.join("\n");
  }
}

/** Returns the number that an item displays for a level, which is its own or a higher one. */
export function displayedNumberAt(item: ParagraphNode, level: number): number {
  const count = item.root.paragraphs?.numberingPathOf(item)?.[level] ?? 1;
  return count - 1 + startOf(item.numberingStyle!, level);
}

/**
 * Returns the properties of a list level. The indents are those of its first item, which can have direct ones.
 * Numbering starts at the first copied number unless it restarts.
 */
function levelPropertiesOf(list: Numbering, items: readonly ParagraphNode[], level: number): TagValues {
  const model = items.find((item) => levelOf(item) === level);
  const indent = (side: "start" | "firstLineHanging") =>
    model
      ? effectiveParagraphProperties(model.effectiveStyles).ind[side]
      : (list.getParagraphStyle(`ind.${side}`, level) ?? 0);
  const goesOn = items.every((item) => levelOf(item) >= level);
  const family = list.getCharStyle("rFonts.value", level);
  return {
    "mso-level-number-format": cssNameOf(htmlNumberFormats, list.getNumberingStyle("numFmt.val", level)),
    "mso-level-text": quoted(list.getNumberingStyle("lvlText.val", level) ?? ""),
    "mso-level-start-at": `${goesOn ? displayedNumberAt(items[0]!, level) : startOf(list, level)}`,
    "mso-level-legal-format": list.getNumberingStyle("isLgl", level) && "yes",
    "mso-level-suffix": cssNameOf(suffixes, list.getNumberingStyle("suff", level)),
    "font-family": family && quoted(family),
    "margin-left": cssPoints(indent("start")),
    "text-indent": cssPoints(indent("firstLineHanging")),
  };
}

function startOf(list: Numbering, level: number): number {
  return list.getNumberingStyle("start", level) ?? 1;
}

function levelOf({ numberingLevel = 0 }: ParagraphNode): number {
  return numberingLevel;
}

/** Returns a string for the style sheet. Escapes all characters that could end it. */
function quoted(text: string): string {
  return `"${text.replace(/[^\p{L}\p{N}%.,() -]/gu, (sign) => `\\${sign.codePointAt(0)!.toString(16)} `)}"`;
}
