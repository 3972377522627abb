import {
  BreakIdentity,
  type BreakNode,
  FieldLockNode,
  FontString,
  IgnoredTreePictureNode,
  InlineDrawingNode,
  isTextNodeBase,
  type ModelTreeNode,
  NoBreakHyphenIdentity,
  nodesBetween,
  ParagraphGlyphIdentity,
  type ParagraphGlyphNode,
  type ParagraphNode,
  SoftHyphenIdentity,
  TabNode,
  type TextNodeBase,
  TreePictureIdentity,
  type TreePictureNode,
  UnsupportedTreeNode,
} from "@zorvy/zizove";
import { textMeasurer } from "../../text/LayoutTextMeasurer.ts";
import type { Compatibility } from "../Compatibility.ts";
import { readFieldText } from "./fieldText.ts";
import type { Inline } from "./Inline.ts";
import { isFormula, linearFormula } from "./linearFormula.ts";
import { BREAK, PICTURE, SOFT_HYPHEN, TAB } from "./lineBreaks.ts";
import { readParagraphFormat, withoutRoom } from "./ParagraphFormat.ts";
import type { Anchor, LabelText, ParagraphText } from "./ParagraphText.ts";
import type { ShownPage } from "./ShownPage.ts";

const NO_BREAK_HYPHEN = "\u2011";

/** Reads a paragraph as it stands on a page, which fields in headers and footers show. */
export function readParagraphText(
  paragraph: ParagraphNode,
  page: ShownPage | undefined,
  compatibility: Compatibility,
): ParagraphText {
  return new ParagraphReader(paragraph, page).read(compatibility);
}

class ParagraphReader {
  readonly #inlines: Inline[] = [];
  readonly #anchors: Anchor[] = [];
  readonly #mark: ParagraphGlyphNode;
  #text = "";
  #isPerPage = false;

  constructor(
    private readonly paragraph: ParagraphNode,
    private readonly page: ShownPage | undefined,
  ) {
    this.#mark = paragraph.effectiveGlyphNode;
  }

  read(compatibility: Compatibility): ParagraphText {
    const { paragraph } = this;
    for (let node = paragraph.effectiveFirstChild; node; node = node.effectiveNextSibling) {
      if (ParagraphGlyphIdentity.is(node)) break;
      if (isTextNodeBase(node)) this.#addText(node);
      else if (TreePictureIdentity.is(node)) this.#addPicture(node);
      else if (IgnoredTreePictureNode.is(node)) this.#anchors.push({ at: this.#text.length, node });
      else if (node instanceof FieldLockNode) node = this.#addField(node);
      else if (node instanceof UnsupportedTreeNode && isFormula(node.unsupported)) this.#addFormula(node);
    }
    const markLook = this.#mark.renderStyle;
    const isHidden = !this.#text && markLook.vanish === true;
    const format = readParagraphFormat(paragraph, compatibility);
    return {
      format: isHidden ? withoutRoom(format) : this.#isDisplayedFormula ? { ...format, alignment: "center" } : format,
      text: this.#text,
      inlines: this.#inlines,
      mark: this.#mark,
      markLook,
      label: isHidden ? undefined : readLabel(paragraph),
      anchors: this.#anchors,
      isPerPage: this.#isPerPage,
    };
  }

  /** Whether the paragraph holds nothing but a formula that is set off from the text. */
  get #isDisplayedFormula(): boolean {
    const node = this.#inlines[0]?.node;
    const isAlone = node instanceof UnsupportedTreeNode && node === this.#inlines.at(-1)!.node;
    return isAlone && node.unsupported.__tag === "oMathPara";
  }

  #addText(node: TextNodeBase): void {
    const look = node.renderStyle;
    if (look.vanish) return;
    const from = this.#text.length;
    if (node instanceof TabNode) this.#add(TAB, { kind: "tab", from, to: from + 1, node, look, stop: node.stop });
    else if (BreakIdentity.is(node)) {
      this.#add(BREAK, { kind: "break", from, to: from + 1, node, look, type: (node as BreakNode).settings.type });
    } else if (SoftHyphenIdentity.is(node)) this.#addCharacters(node, SOFT_HYPHEN, look, true);
    else if (NoBreakHyphenIdentity.is(node)) this.#addCharacters(node, NO_BREAK_HYPHEN, look, true);
    else this.#addCharacters(node, (node as TextNodeBase).value, look, false);
  }

  #addCharacters(node: ModelTreeNode, value: string, look: FontString, isComputed: boolean): void {
    if (!value) return;
    const from = this.#text.length;
    this.#add(value.replace(/[\t\n\r]/g, " "), { kind: "text", from, to: from + value.length, node, look, isComputed });
  }

  #addPicture(node: TreePictureNode): void {
    const from = this.#text.length;
    const { drawing } = node;
    if (node.isAnchor) this.#anchors.push({ at: from, node });
    if (!InlineDrawingNode.is(drawing) || !drawing.extent) return;
    const { extent, effectExtent: { l = 0, t = 0, r = 0, b = 0 } = {} } = drawing;
    const [width, height] = [extent.cx + l + r, extent.cy + t + b];
    this.#add(PICTURE, { kind: "picture", from, to: from + 1, node, look: this.#mark.renderStyle, width, height });
  }

  /** Answers the last node that it stands for. */
  #addField(field: FieldLockNode): ModelTreeNode {
    const shown = field.end.effectiveParent === this.paragraph ? readFieldText(field, this.page) : undefined;
    if (!shown) return field;
    this.#isPerPage ||= shown.isPerPage;
    const look = ([...nodesBetween(field, field.end)].find(isTextNodeBase) ?? this.#mark).renderStyle;
    if (!look.vanish) this.#addCharacters(field, shown.text, look, true);
    return field.end;
  }

  #addFormula(node: UnsupportedTreeNode): void {
    const { styles } = this.#mark;
    const looks = new Map<string, FontString>();
    for (const { text, vertAlign } of linearFormula(node.unsupported)) {
      const getCharStyle = (path: string) => (path === "vertAlign" ? vertAlign : styles.getCharStyle(path));
      if (!looks.has(vertAlign)) looks.set(vertAlign, new FontString({ getCharStyle }));
      this.#addCharacters(node, text, looks.get(vertAlign)!, true);
    }
  }

  #add(text: string, inline: Inline): void {
    this.#inlines.push(inline);
    this.#text += text;
  }
}

function readLabel(paragraph: ParagraphNode): LabelText | undefined {
  const label = paragraph.effectiveNumberingNode;
  if (!label) return undefined;
  const { value: text, markerStyle: look } = label;
  return {
    text,
    look,
    width: textMeasurer.widthOf(text, look),
    spaceWidth: textMeasurer.widthOf(" ", look),
    suffix: paragraph.styles.getNumberingStyle("suff") ?? "tab",
    alignment: label.lvlJc ?? "start",
  };
}
