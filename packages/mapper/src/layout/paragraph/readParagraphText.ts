import {
  BreakIdentity,
  type BreakNode,
  ComputedField,
  type FontString,
  IgnoredTreePictureNode,
  InlineDrawingNode,
  isTextNodeBase,
  type ModelTreeNode,
  NoBreakHyphenIdentity,
  type NumberedPage,
  ParagraphGlyphIdentity,
  type ParagraphNode,
  SoftHyphenIdentity,
  TabIdentity,
  TreePictureIdentity,
  type TreePictureNode,
} from "@zorvy/zizove";
import { textMeasurer } from "../../text/LayoutTextMeasurer.ts";
import type { Compatibility } from "../Compatibility.ts";
import { BREAK, findWords, PICTURE, SOFT_HYPHEN, TAB } from "./findWords.ts";
import type { Inline } from "./Inline.ts";
import { readParagraphFormat } from "./ParagraphFormat.ts";
import type { Anchor, LabelText, ParagraphText } from "./ParagraphText.ts";

const NO_BREAK_HYPHEN = "\u2011";

/** Reads a paragraph as it stands on a page, which fields in headers and footers show. */
export function readParagraphText(
  paragraph: ParagraphNode,
  page: NumberedPage | undefined,
  compatibility: Compatibility,
): ParagraphText {
  const inlines: Inline[] = [];
  const anchors: Anchor[] = [];
  const mark = paragraph.effectiveGlyphNode;
  const markLook = mark.renderStyle;
  let text = "";
  let isPerPage = false;
  for (let node = paragraph.effectiveFirstChild; node; node = node.effectiveInlineNextSibling) {
    if (ParagraphGlyphIdentity.is(node)) break;
    if (TreePictureIdentity.is(node)) {
      if (node.isAnchor) anchors.push({ at: text.length, node });
      else text = addPicture(inlines, text, node, markLook);
    } else if (IgnoredTreePictureNode.is(node)) anchors.push({ at: text.length, node });
    else if (ComputedField.is(node)) {
      isPerPage ||= !node.isCached;
      const value = resultOf(node, page);
      const look = value ? node.textStyle : undefined;
      if (look) text = addComputed(inlines, text, node, value, look);
    } else if (isTextNodeBase(node) && !node.vanish) text = addText(inlines, text, node, node.renderStyle);
  }
  return {
    format: readParagraphFormat(paragraph, compatibility),
    text,
    inlines,
    words: findWords(text, inlines),
    mark,
    markLook,
    label: readLabel(paragraph),
    anchors,
    isPerPage,
  };
}

/** What stands in the text for a field. Most show the nodes that follow them. */
function resultOf(field: ComputedField, page: NumberedPage | undefined): string {
  const evaluation = page && field.getPageEvaluation(page);
  if (evaluation?.status === "success" && evaluation.result.contentShape === "inline") {
    return evaluation.result.nodes[0].value;
  }
  return field.isAtomic ? (field.textNode?.value ?? "") : "";
}

function addComputed(inlines: Inline[], text: string, node: ModelTreeNode, value: string, look: FontString): string {
  const from = text.length;
  inlines.push({ kind: "text", from, to: from + value.length, node, look, isComputed: true });
  return text + value;
}

function addText(
  inlines: Inline[],
  text: string,
  node: ModelTreeNode & { readonly value: string },
  look: FontString,
): string {
  const from = text.length;
  if (TabIdentity.is(node)) {
    inlines.push({ kind: "tab", from, to: from + 1, node, look });
    return text + TAB;
  }
  if (BreakIdentity.is(node)) {
    inlines.push({ kind: "break", from, to: from + 1, node, look, type: (node as BreakNode).settings.type });
    return text + BREAK;
  }
  if (SoftHyphenIdentity.is(node)) return addComputed(inlines, text, node, SOFT_HYPHEN, look);
  if (NoBreakHyphenIdentity.is(node)) return addComputed(inlines, text, node, NO_BREAK_HYPHEN, look);
  const value = node.value.replace(/[\t\n\r]/g, " ");
  if (!value) return text;
  inlines.push({ kind: "text", from, to: from + value.length, node, look, isComputed: false });
  return text + value;
}

function addPicture(inlines: Inline[], text: string, node: TreePictureNode, look: FontString): string {
  const { drawing } = node;
  if (!InlineDrawingNode.is(drawing) || !drawing.extent) return text;
  const { extent, effectExtent: { l = 0, t = 0, r = 0, b = 0 } = {} } = drawing;
  const from = text.length;
  inlines.push({
    kind: "picture",
    from,
    to: from + 1,
    node,
    look,
    width: extent.cx + l + r,
    height: extent.cy + t + b,
  });
  return text + PICTURE;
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
