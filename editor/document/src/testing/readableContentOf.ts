import {
  type AnchorDrawingNode,
  AnchorEndNode,
  AnchorNode,
  type DocumentNode,
  getOwnRunProps,
  headerFooterKinds,
  headerFooterRootOrder,
  isHeaderFooterNode,
  isPositionMarker,
  type ModelNode,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  pageKinds,
  SectionIdentity,
  type SectionNode,
  TableCellIdentity,
  TableIdentity,
  TextIdentity,
  TreePictureNode,
} from "@zorvy/zizove";
import { toData } from "../instructions/snapshots.ts";
import { canHoldCaret } from "../positions/positions.ts";
import { normalizeState } from "../testApi/stateOf.ts";

/** Separates the body, headers and footers. */
export const STORY_BREAK = "\n----\n";

/**
 * Returns the content of a document as a reader perceives it: its text with formatting, cells, and the markers of
 * links, fields and comments. Independent of node ids and of how text is divided into nodes. Contains the headers and
 * footers of each section, whether sections share them or have copies, or all that exist if `withHidden` is true.
 */
export function readableContentOf(document: DocumentNode, { withHidden = false } = {}): string {
  const roots = [...document.traversableRoots];
  const stories = withHidden
    ? roots
    : [
        ...roots.filter((story) => !isHeaderFooterNode(story)),
        ...document.sections.flatMap((section) => storiesShownIn(document, section)),
      ];
  // An empty header is equivalent to a missing one.
  return [document, ...stories].map(readStory).filter(Boolean).join(STORY_BREAK);
}

function storiesShownIn(document: DocumentNode, section: SectionNode): ModelTreeNode[] {
  const isShown = { default: true, first: section.getTitlePg(), even: document.settings.evenAndOddHeaders };
  return headerFooterKinds.flatMap((kind) =>
    pageKinds.filter((page) => isShown[page]).flatMap((page) => section[headerFooterRootOrder[kind][page]] ?? []),
  );
}

function readStory(story: ModelTreeNode): string {
  let text = "";
  let format: string | undefined;
  for (const node of shownIn(story)) {
    if (TableCellIdentity.is(node))
      text += node.effectiveIsInvisible ? "" : `<cell ${node.effectiveColSpan}×${node.effectiveRowSpan}>`;
    if (SectionIdentity.is(node))
      text += `<section ${describe([node.getPgSz(), node.getPgMar(), node.getCols()].map(lengthsOf))} ${describe([node.getType(), node.getTitlePg(), node.getPgNumType()?.start ?? 0])}>`;
    if (TreePictureNode.is(node)) text += `<picture ${describePicture(node)}>`;
    if (node instanceof AnchorNode) text += `⟦${node._typeName}:`;
    // Omits pairs of markers without text, because they may be present or absent.
    if (node instanceof AnchorEndNode)
      text = /⟦\w+:$/.test(text.slice(-40)) ? text.slice(0, text.lastIndexOf("⟦")) : `${text}⟧`;
    if (!canHoldCaret(node) || isLeftOut(node.effectiveParent!)) continue;
    const formatting = `${node.effectiveIns ? "+" : ""}${node.effectiveDel ? "-" : ""}${describe(getOwnRunProps(node))}`;
    if (formatting !== format) text += `{${formatting}}`;
    format = formatting;
    if (!ParagraphGlyphIdentity.is(node)) text += TextIdentity.is(node) ? node.value : `<${node._typeName}>`;
    else text += `¶${describe((node.effectiveParent as ParagraphNode).effectiveStyles.ownStyles.getPPr())}\n`;
  }
  return text;
}

function* shownIn(parent: ModelTreeNode): Generator<ModelTreeNode> {
  for (const node of parent.effectiveChildren) {
    yield node;
    if (!node.isLeaf) yield* shownIn(node);
  }
}

/** Files may omit the last empty paragraph of a story, and the content of covered cells. */
function isLeftOut(paragraph: ModelTreeNode): boolean {
  const { effectiveParent: parent } = paragraph;
  const [above, below] = [
    adjacentBlock(paragraph, "effectivePrevSibling"),
    adjacentBlock(paragraph, "effectiveNextSibling"),
  ];
  if ([...paragraph.effectiveChildren].filter(canHoldCaret).length > 1) return false;
  if (TableCellIdentity.is(parent) && !TableIdentity.is(above)) return parent.effectiveIsInvisible;
  return below === parent!.effectiveTail && !ParagraphIdentity.is(above);
}

function adjacentBlock(block: ModelTreeNode, side: "effectivePrevSibling" | "effectiveNextSibling") {
  let adjacent = block[side];
  while (isPositionMarker(adjacent)) adjacent = adjacent![side];
  return adjacent;
}

function describePicture({ drawing, rel, srcRect }: TreePictureNode): string {
  const { extent, positionH, positionV, behindDoc, wrap } = drawing as AnchorDrawingNode;
  const position = [extent, positionH, positionV, behindDoc, wrap?.wrapType, wrap];
  return `${rel?.target} ${describe(srcRect, SHARE)} ${describe(position, EMU)}`;
}

function lengthsOf(record: ModelNode): unknown {
  return record.data();
}

/** Units that files store as whole numbers, per pixel: those of most lengths, and those of drawings. */
const TWIP = 15;
const EMU = 9525;
/** Units that files use for cropping, per side of an image. */
const SHARE = 100_000;

function describe(properties: unknown, parts = TWIP): string {
  const rounded = (_: string, value: unknown) =>
    typeof value === "number" ? Math.round(value * parts) / parts : value;
  return JSON.stringify(normalizeState(toData(properties)), rounded) ?? "";
}
