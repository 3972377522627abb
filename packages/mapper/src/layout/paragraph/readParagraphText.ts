/*
 * Turns the nodes of one paragraph into a flat string and a list of inlines that tell which node
 * and formatting each stretch of it came from. A reader walks the siblings once, up to the
 * paragraph glyph, and hands each node to a method for its kind, which appends characters and an
 * inline together. Inline drawings, laid out equations and note marks take one character each,
 * while floating drawings only record their offset. Hiding, centring and the label are settled
 * after the walk, because they depend on what it collected.
 */
import { textMeasurer } from "@zorvy/graphics";
import {
  AnchorDrawingNode,
  BreakIdentity,
  type BreakNode,
  type CharacterStyleSource,
  FieldLockNode,
  FontString,
  IgnoredTreePictureNode,
  InlineDrawingNode,
  isAddedParagraph,
  isEquation,
  isHeaderFooterNode,
  isTextNodeBase,
  type ModelTreeNode,
  NoBreakHyphenIdentity,
  nodesBetween,
  OMathParaNode,
  ParagraphGlyphIdentity,
  type ParagraphGlyphNode,
  type ParagraphNode,
  SoftHyphenIdentity,
  TableCellIdentity,
  TabNode,
  type TextNodeBase,
  TreePictureIdentity,
  type UnsupportedRunChild,
  UnsupportedRunChildIdentity,
  UnsupportedTreeNode,
} from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import type { CompatibilityRules } from "../document/CompatibilityRules.ts";
import { layoutExtras } from "../LayoutExtras.ts";
import type { FigureLayout } from "../PageLayout.ts";
import type { Inline } from "./Inline.ts";
import { BREAK_CHARACTER, NOTE_MARK_CHARACTER, PICTURE_CHARACTER, SOFT_HYPHEN, TAB_CHARACTER } from "./lineBreaks.ts";
import type { PageFieldContext } from "./PageFieldContext.ts";
import { readParagraphFormat, toHiddenFormat } from "./ParagraphFormat.ts";
import type { FloatAnchor, ListLabel, ParagraphText } from "./ParagraphText.ts";
import { readFieldText } from "./readFieldText.ts";
import { toLinearEquation } from "./toLinearEquation.ts";
import type { UnsupportedContentReader } from "./UnsupportedContentReader.ts";

const NO_BREAK_HYPHEN = "\u2011";

/** Reads the text of a paragraph. `page` is needed for fields in headers and footers. */
export function readParagraphText(
  paragraph: ParagraphNode,
  page: PageFieldContext | undefined,
  compatibility: CompatibilityRules,
  raw: UnsupportedContentReader,
): ParagraphText {
  return new ParagraphReader(paragraph, page, raw).read(compatibility);
}

class ParagraphReader {
  readonly #inlines: Inline[] = [];
  readonly #anchors: FloatAnchor[] = [];
  readonly #mark: ParagraphGlyphNode;
  #text = "";
  #isPerPage = false;

  constructor(
    private readonly paragraph: ParagraphNode,
    private readonly page: PageFieldContext | undefined,
    private readonly unsupportedContent: UnsupportedContentReader,
  ) {
    this.#mark = paragraph.effectiveGlyphNode;
  }

  read(compatibility: CompatibilityRules): ParagraphText {
    const { paragraph } = this;
    // `node` is reassigned when a field displays its own text, so that the walk resumes behind the
    // field's end marker instead of reading the stored result as well.
    for (let node = paragraph.effectiveFirstChild; node; node = node.effectiveNextSibling) {
      if (ParagraphGlyphIdentity.is(node)) break;
      if (isTextNodeBase(node)) this.#addText(node);
      else if (TreePictureIdentity.is(node)) this.#addDrawing(node, node.drawing);
      else if (IgnoredTreePictureNode.is(node)) this.#anchors.push({ at: this.#text.length, node });
      else if (node instanceof FieldLockNode) node = this.#addField(node);
      else if (node instanceof UnsupportedTreeNode && isEquation(node.unsupported)) this.#addEquation(node);
      else if (UnsupportedRunChildIdentity.is(node)) this.#addRaw(node);
    }
    const markFormatting = this.#mark.renderStyle;
    // Anchors add no characters, so a paragraph with only a floating picture and a hidden mark is
    // hidden too, yet still returns its anchors. Once there is text, a hidden mark hides nothing.
    const isHidden = !this.#text && (markFormatting.vanish === true || isEmptyAddedParagraph(paragraph));
    const format = readParagraphFormat(paragraph, compatibility);
    return {
      format: isHidden
        ? toHiddenFormat(format)
        : this.#isDisplayedEquation
          ? { ...format, alignment: "center" }
          : format,
      text: this.#text,
      inlines: this.#inlines,
      mark: this.#mark,
      markFormatting,
      label: isHidden ? undefined : readLabel(paragraph),
      anchors: this.#anchors,
      isPerPage: this.#isPerPage,
    };
  }

  /** Whether page and column breaks apply in the paragraph. Otherwise they are ignored. */
  get #hasPages(): boolean {
    const { parent } = this.paragraph;
    return !TableCellIdentity.is(parent) && !isHeaderFooterNode(parent);
  }

  /** Whether the paragraph contains only an equation in display style. */
  get #isDisplayedEquation(): boolean {
    // An equation written as linear text can yield several inlines that share one node. Nodes are
    // read in order, so equal first and last nodes mean that nothing else stands between them.
    // Without inlines, `node` is undefined and the check ends before `at(-1)` is used.
    const node = this.#inlines[0]?.node;
    const isAlone = node instanceof UnsupportedTreeNode && node === this.#inlines.at(-1)!.node;
    return isAlone && node.unsupported.__tag === "oMathPara";
  }

  #addText(node: TextNodeBase): void {
    const formatting = node.renderStyle;
    if (formatting.vanish) return;
    const from = this.#text.length;
    if (node instanceof TabNode)
      this.#add(TAB_CHARACTER, { kind: "tab", from, to: from + 1, node, formatting, stop: node.stop });
    else if (BreakIdentity.is(node)) {
      const { type } = (node as BreakNode).settings;
      // In a table cell, header or footer, a page or column break leaves no character behind. A
      // text wrapping break counts everywhere.
      if (type === "textWrapping" || this.#hasPages)
        this.#add(BREAK_CHARACTER, { kind: "break", from, to: from + 1, node, formatting, type });
    } else if (SoftHyphenIdentity.is(node)) this.#addCharacters(node, SOFT_HYPHEN, formatting, true);
    else if (NoBreakHyphenIdentity.is(node)) this.#addCharacters(node, NO_BREAK_HYPHEN, formatting, true);
    else this.#addCharacters(node, (node as TextNodeBase).value, formatting, false);
  }

  #addCharacters(node: ModelTreeNode, value: string, formatting: FontString, isComputed: boolean): void {
    if (!value) return;
    const from = this.#text.length;
    // Each control character becomes exactly one space, which keeps the length: "a\r\nb" remains
    // four characters long, so a `to` computed from `value` stays right.
    this.#add(value.replace(/[\t\n\r]/g, " "), {
      kind: "text",
      from,
      to: from + value.length,
      node,
      formatting,
      isComputed,
    });
  }

  #addDrawing(node: ModelTreeNode, drawing: InlineDrawingNode | undefined, figure?: FigureLayout): void {
    const from = this.#text.length;
    if (AnchorDrawingNode.is(drawing)) this.#anchors.push({ at: from, node, figure });
    if (!InlineDrawingNode.is(drawing) || !drawing.extent) return;
    const { extent, effectExtent: { l = 0, t = 0, r = 0, b = 0 } = {} } = drawing;
    // The size of a laid out figure wins over the stored extent, and the effect margins are added
    // to either: a width of 100 with `l` 3 and `r` 5 gives 108.
    const [width, height] = [(figure?.width ?? extent.cx) + l + r, (figure?.height ?? extent.cy) + t + b];
    this.#add(PICTURE_CHARACTER, {
      kind: "picture",
      from,
      to: from + 1,
      node,
      formatting: this.#mark.renderStyle,
      width,
      height,
      figure,
    });
  }

  #addRaw(node: UnsupportedRunChild): void {
    const { figure, renderStyle: formatting } = node;
    if (formatting.vanish) return;
    if (figure) this.#addDrawing(node, figure.drawing, this.unsupportedContent.layOutFigure(figure));
    const mark = this.unsupportedContent.markOf(node);
    if (!mark) return;
    // Read after the drawing, which may have added a character: with an inline figure at 4, the
    // mark begins at 5.
    const from = this.#text.length;
    this.#isPerPage ||= mark.isPerPage;
    // A mark such as "12" still takes one character of the string; `textWidthBetween` measures
    // `displayedText` in its place.
    this.#add(NOTE_MARK_CHARACTER, {
      kind: "text",
      from,
      to: from + 1,
      node,
      formatting,
      isComputed: true,
      displayedText: mark.text,
    });
  }

  /** Returns the last node that the displayed text replaces. */
  #addField(field: FieldLockNode): ModelTreeNode {
    // A field that ends in another paragraph isn't replaced, since skipping to its end marker
    // would leave the siblings of this one. The field itself is then returned, and the walk goes
    // on with the node after it.
    const displayed = field.end.effectiveParent === this.paragraph ? readFieldText(field, this.page) : undefined;
    if (!displayed) return field;
    this.#isPerPage ||= displayed.isPerPage;
    const formatting = ([...nodesBetween(field, field.end)].find(isTextNodeBase) ?? this.#mark).renderStyle;
    if (!formatting.vanish) this.#addCharacters(field, displayed.text, formatting, true);
    // Also reached when the formatting is hidden, so that the replaced nodes aren't read either.
    return field.end;
  }

  #addEquation(node: UnsupportedTreeNode): void {
    const { styles, renderStyle: formatting } = this.#mark;
    // An equation that isn't an `OMathParaNode`, or for which the optional layout returns nothing,
    // is written as linear text below.
    const equation = node instanceof OMathParaNode && layoutExtras.layOutEquation?.(node.formula);
    if (equation) {
      const from = this.#text.length;
      this.#add(PICTURE_CHARACTER, { kind: "equation", from, to: from + 1, node, formatting, equation });
      return;
    }
    // One object per level, rather than per part, lets `measureTextHeights` reuse its measurement,
    // as it caches by object identity.
    const formats = new Map<string, FontString>();
    for (const { text, vertAlign } of toLinearEquation(node.unsupported)) {
      const getCharStyle = (path: string) => (path === "vertAlign" ? vertAlign : styles.getCharStyle(path));
      if (!formats.has(vertAlign)) formats.set(vertAlign, new FontString({ getCharStyle } as CharacterStyleSource));
      this.#addCharacters(node, text, formats.get(vertAlign)!, true);
    }
  }

  /**
   * The string and the inlines grow only here, in step. The `from` of an inline must be the length
   * of the string before the call, and its range as long as `text`, because `findInlineIndex`
   * searches by halving and needs the inlines in order and without gaps.
   */
  #add(text: string, inline: Inline): void {
    this.#inlines.push(inline);
    this.#text += text;
  }
}

/** Whether the paragraph was added by the model after a table or equation, because the file has none there. */
export function isEmptyAddedParagraph(paragraph: ParagraphNode): boolean {
  return isAddedParagraph(paragraph) && firstBlock(paragraph.parent!) !== paragraph;
}

function readLabel(paragraph: ParagraphNode): ListLabel | undefined {
  const label = paragraph.effectiveNumberingNode;
  if (!label) return undefined;
  const { value: text, markerStyle: formatting } = label;
  // The widths are measured in the marker's own style, which can differ from that of the text.
  // Without a setting, the suffix is a tab.
  return {
    text,
    formatting,
    width: textMeasurer.widthOf(text, formatting),
    spaceWidth: textMeasurer.widthOf(" ", formatting),
    suffix: paragraph.styles.getNumberingStyle("suff") ?? "tab",
    alignment: label.lvlJc ?? "start",
  };
}
