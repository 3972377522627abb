import { roundToStep } from "@zorvy/utils";
import { displayedTree } from "../../common/displayedTree.ts";
import { nodeField } from "../../common/fields.ts";
import {
  BookmarkEndIdentity,
  BookmarkIdentity,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  TableCellIdentity,
} from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { BookmarkNode } from "../inline/BookmarkNode.ts";
import type { Numbering } from "../numbering/Numbering.ts";
import { NumberingNode } from "../numbering/NumberingNode.ts";
import type { BorderStyle } from "../properties/BorderStyle.ts";
import { paragraphBorderSides } from "../properties/ParagraphBorders.ts";
import { type FrameSettings, frameKeys, type ParagraphFrameProps } from "../properties/ParagraphFrameProps.ts";
import type { ParagraphSpacing } from "../properties/ParagraphStylingProps.ts";
import type { ShadingStyle } from "../properties/ShadingStyle.ts";
import type { TabStop } from "../properties/TabStop.ts";
import { ParagraphTreeStyle } from "../styles/ParagraphTreeStyle.ts";
import { ParagraphGlyphNode } from "./ParagraphGlyphNode.ts";

/** The distance between default tab stops if the document doesn't set one, in pixels. */
const TAB_DISTANCE = 48;

/** Ensures that a position exactly at a tab stop counts as being at this stop. */
const TAB_TOLERANCE = 0.000001;

/** Returns the first default tab stop after `x`, in pixels. */
function nextDefaultTabStop(x: number, distance = TAB_DISTANCE): TabStop {
  return { val: "start", pos: roundToStep(x + distance - (x % (distance - TAB_TOLERANCE)), 0.01) };
}

/** Returns the last default tab stop before `x`. */
function prevDefaultTabStop(x: number, distance = TAB_DISTANCE): TabStop {
  return { val: "start", pos: roundToStep(x - (x % (distance + TAB_TOLERANCE)), 0.01) };
}

/**
 * A paragraph. Its children are leaves, and the last one is the paragraph mark.
 *
 * Formatting is resolved on each access. If revisions display several paragraphs as one, the `effective` formatting is
 * that of the paragraph that determines the formatting of the joined one.
 */
@ParagraphIdentity.identifyAndRegister
export class ParagraphNode extends ModelTreeNode {
  /** The direct formatting of the paragraph, and access to inherited formatting. */
  @nodeField(() => ParagraphTreeStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: ParagraphTreeStyle;

  #numberingNode: NumberingNode | undefined;

  static override get Tail() {
    return ParagraphGlyphNode;
  }

  override get length(): number {
    return 0;
  }

  get glyphNode(): ParagraphGlyphNode {
    return this.tail as ParagraphGlyphNode;
  }
  get effectiveGlyphNode(): ParagraphGlyphNode {
    const tail = this.effectiveTail;
    return ParagraphGlyphIdentity.is(tail) ? tail : this.glyphNode;
  }

  /** The paragraph that determines the formatting: this one, unless it is displayed joined with others. */
  get #styleSource(): ParagraphNode {
    return (displayedTree()?.paragraphStyleSourceOf(this) as ParagraphNode | undefined) ?? this;
  }
  get effectiveStyles(): ParagraphTreeStyle {
    return this.#styleSource.styles;
  }

  get styleId(): string | undefined {
    const { ownStyles, defaultParagraphStyleClass } = this.styles;
    return ownStyles.getOwnParagraphStyle("styleId") ?? defaultParagraphStyleClass?.styleId;
  }

  get ind(): { firstLineHanging: number; start: number; end: number } {
    const { effectiveStyles: styles } = this;
    return {
      firstLineHanging: styles.getParagraphStyle("ind.firstLineHanging") ?? 0,
      start: styles.getParagraphStyle("ind.start") ?? 0,
      end: styles.getParagraphStyle("ind.end") ?? 0,
    };
  }
  get jc(): string {
    return this.effectiveStyles.getParagraphStyle("jc") ?? "start";
  }
  get pBdr(): Partial<Record<(typeof paragraphBorderSides)[number], BorderStyle>> | undefined {
    const { effectiveStyles: styles } = this;
    if (!styles.getParagraphStyle("pBdr")) return undefined;
    return Object.fromEntries(paragraphBorderSides.map((side) => [side, styles.getParagraphStyle(`pBdr.${side}`)]));
  }
  get shd(): ShadingStyle | undefined {
    return this.effectiveStyles.getParagraphStyle("shd");
  }
  get spacing() {
    const { effectiveStyles: styles } = this;
    const read = <Key extends keyof ParagraphSpacing>(key: Key) => styles.getParagraphStyle(`spacing.${key}`);
    return {
      before: read("before") ?? 0,
      beforeLines: read("beforeLines") ?? 0,
      beforeAutospacing: read("beforeAutospacing") ?? false,
      after: read("after") ?? 0,
      afterLines: read("afterLines") ?? 0,
      afterAutospacing: read("afterAutospacing") ?? false,
      line: read("line") ?? 0,
      lineRule: read("lineRule") ?? "auto",
      lineLayout: read("lineLayout"),
    };
  }
  get textAlignment(): string | undefined {
    return this.effectiveStyles.getParagraphStyle("textAlignment");
  }
  get keepLines(): boolean | undefined {
    return this.effectiveStyles.getParagraphStyle("keepLines");
  }
  get keepNext(): boolean | undefined {
    return this.effectiveStyles.getParagraphStyle("keepNext");
  }
  get wordWrap(): boolean | undefined {
    return this.effectiveStyles.getParagraphStyle("wordWrap");
  }
  get textDirection(): string | undefined {
    return this.effectiveStyles.getParagraphStyle("textDirection");
  }
  /** The outline level, starting at 0. */
  get outlineLvl(): number | undefined {
    return this.styles.getParagraphStyle("outlineLvl");
  }

  /** The tab stops, without entries that only clear inherited ones. */
  get tabs(): readonly TabStop[] | undefined {
    const stops: readonly TabStop[] | undefined = this.effectiveStyles.getParagraphStyle("tabs");
    return stops?.filter((stop) => stop.val !== "clear");
  }
  get sortedTabStops(): readonly TabStop[] {
    return [...(this.tabs ?? [])].sort((a, b) => a.pos - b.pos);
  }
  /** Returns the next tab stop after `x`: one of the paragraph's own, or a default one. */
  getNextTabStop(x: number, ignoreCustom = false): TabStop {
    const custom = ignoreCustom ? undefined : this.sortedTabStops.find((stop) => stop.pos > x);
    return custom ?? nextDefaultTabStop(x, this.#defaultTabStop);
  }
  getPrevTabStop(x: number, ignoreCustom = false): TabStop {
    const custom = ignoreCustom ? undefined : this.sortedTabStops.filter((stop) => stop.pos < x).at(-1);
    return custom ?? prevDefaultTabStop(x, this.#defaultTabStop);
  }
  get #defaultTabStop(): number | undefined {
    return this.hasRoot ? this.root.settings?.defaultTabStop : undefined;
  }

  get numPr(): { numId: number | undefined; ilvl: number | undefined } {
    const { numberingId: numId, numberingLevel: ilvl } = this.styles;
    return { numId, ilvl };
  }
  /** The list that the paragraph is numbered in. */
  get numberingStyle(): Numbering | undefined {
    const list = this.styles.numberingStyle;
    return list?.linkedNumberingStyle ?? list;
  }
  get numberingLevel(): number | undefined {
    return this.styles.numberingLevel;
  }
  /** The label of the paragraph if it is in a list. */
  get numberingNode(): NumberingNode | undefined {
    return this.isNumbering ? (this.#numberingNode ??= new NumberingNode(this)) : undefined;
  }
  get effectiveNumberingNode(): NumberingNode | undefined {
    return this.#styleSource.numberingNode;
  }
  get isNumbering(): boolean {
    return this.numberingStyle !== undefined;
  }
  get numFmt(): { val?: string } | undefined {
    return this.numberingNode?.numFmt;
  }

  /** The bookmark at the start of the paragraph that internal links refer to. */
  get internalLinkBookmarkNode(): BookmarkNode | undefined {
    // "_GoBack" marks the position of the last edit, and other programs move it.
    return this.openingBookmarks.find(
      ({ isHidden, isTocHeading, name }) => isHidden && !isTocHeading && name !== "_GoBack",
    );
  }
  /** The bookmarks at the start of the paragraph. Their end markers can be among them. */
  get openingBookmarks(): BookmarkNode[] {
    const found: BookmarkNode[] = [];
    for (
      let node = this.firstChild;
      BookmarkIdentity.is(node) || BookmarkEndIdentity.is(node);
      node = node.nextSibling
    ) {
      if (BookmarkIdentity.is(node)) found.push(node);
    }
    return found;
  }
  /** The bookmark that tables of contents use to refer to the paragraph. */
  get tocBookmarkNode(): BookmarkNode | undefined {
    for (let node = this.firstChild; node; node = node.nextSibling) {
      if (BookmarkIdentity.is(node) && node.isTocHeading) return node;
    }
    return undefined;
  }
  get isTocHeading(): boolean {
    return this.tocBookmarkNode !== undefined;
  }
  /**
   * Whether this is the last paragraph of its parent. A table can still follow, if one user has edited the table while
   * another has deleted the paragraph after it.
   */
  get isLastParagraph(): boolean {
    for (let next = this.nextSibling; next; next = next.nextSibling) if (ParagraphIdentity.is(next)) return false;
    return true;
  }
  /** Whether the paragraph contains anything besides the paragraph mark. */
  get hasContent(): boolean {
    return this.childrenCount > 1;
  }

  /** The frame with the paragraph, which is positioned outside the flow of the text. */
  get framePr(): ParagraphFrameProps | undefined {
    return this.effectiveStyles.getParagraphStyle("framePr");
  }
  /** All settings of the frame, including inherited ones. */
  get frameProps(): FrameSettings | undefined {
    if (!this.framePr) return undefined;
    const { effectiveStyles: styles } = this;
    return Object.fromEntries([...frameKeys, "hSpace"].map((key) => [key, styles.getParagraphStyle(`framePr.${key}`)]));
  }
  get hasFrame(): boolean {
    return !TableCellIdentity.is(this.parent) && this.framePr !== undefined;
  }
  get prevFrameParagraph(): ParagraphNode | undefined {
    return this.getSiblingFrameParagraph("previous");
  }
  get nextFrameParagraph(): ParagraphNode | undefined {
    return this.getSiblingFrameParagraph("next");
  }
  /** Returns the previous or next paragraph if it is in the same frame. */
  getSiblingFrameParagraph(direction: "previous" | "next"): ParagraphNode | undefined {
    if (!this.hasFrame) return undefined;
    const sibling = direction === "next" ? this.nextSibling : this.prevSibling;
    if (!ParagraphIdentity.is(sibling)) return undefined;
    const { frameProps } = this;
    const other = sibling.frameProps;
    return other && frameKeys.every((key) => frameProps![key] === other[key]) ? sibling : undefined;
  }
}
