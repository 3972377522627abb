/*
 * Turns nodes and pages into plain data that tests can compare, joining what the model says with
 * where the layout has placed it. `debugNodeProjection` adds the common properties, then hands
 * over to a function for the type of node, and tables and rows call it again for their children.
 * Boxes from the layout pass through `zoomed` once. A node that isn't laid out simply lacks the
 * box, because spreading `undefined` adds no properties.
 */
import { type Box, viewport } from "@zorvy/graphics";
import { findGridLineRange, findPagePositions, projectCell } from "@zorvy/mapper";
import { sum } from "@zorvy/utils";
import {
  findHeaderFooterOwner,
  headerFooterKindOf,
  type ModelTreeNode,
  ParagraphNode,
  TableCellNode,
  TableNode,
  TableRowNode,
  TextNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { findOnPages } from "../selection/screen/findOnPages.ts";
import { documentView } from "../view/DocumentView.ts";

/** A node as plain data. Its position is relative to the top left corner of its page, in screen pixels. */
export type NodeRecord = Partial<Box> & Record<string, unknown>;

/** Describes a node. The layout must be complete. */
export function debugNodeProjection(node: ModelTreeNode): NodeRecord {
  const { _id: id, _typeName: typeName, closestRoot } = node;
  const common = {
    id,
    typeName,
    path: pathOf(node),
    closestRoot: { id: closestRoot._id, typeName: closestRoot._typeName },
  };
  // Text has no children to list, so it returns before `childIds` is added.
  if (node instanceof TextNode) return { ...common, ...projectText(node) };
  return { ...common, childIds: childrenOf(node).map(({ _id }) => _id), ...projectBlock(node) };
}

/** Describes a page. Its position is relative to the scrolling content. */
export function debugPageProjection(index: number): NodeRecord {
  const { width, height, number, section } = documentView.layout.pages[index]!;
  // Margins that the section doesn't set count as 0.
  const { top = 0, bottom = 0, left = 0, right = 0, gutter = 0, header = 0, footer = 0 } = section.getPgMar();
  return {
    ...documentView.pages!.toScrollPane(index, { x: 0, y: 0, width, height }),
    pageNumber: number,
    index,
    orientation: section.getPgSz().orient ?? "portrait",
    size: { width, height },
    margins: { top, bottom, left, right, gutter, header, footer },
  };
}

function projectBlock(node: ModelTreeNode): NodeRecord | undefined {
  if (node instanceof ParagraphNode) return projectParagraph(node);
  if (node instanceof TableCellNode) {
    // A cell can have several views, for example when it continues on another page. The first one
    // gives the box.
    return {
      ...zoomed(projectCell(documentView.layout.pages, node)[0]?.view),
      gridSpan: node.gridSpan,
      vMerge: node.vMerge,
    };
  }
  if (node instanceof TableRowNode) {
    const cells = childrenOf(node).map(debugNodeProjection);
    // Also takes the first part. Without one, the destructuring below falls back to an empty
    // object and the row has no box.
    const part = findGridLineRange(documentView.layout.pages, node)?.first;
    const { x, y, layout } = part?.tablePage ?? {};
    // The line's `y` is relative to its part of the table, so the offset of that part on the page
    // is added.
    return {
      cells,
      ...zoomed(part && { x: x!, y: y! + part.gridLine.y, width: layout!.width, height: part.gridLine.height }),
    };
  }
  if (node instanceof TableNode) {
    const rows = childrenOf(node).map(debugNodeProjection);
    // The default covers a table without rows.
    const [{ x, y, width } = {} as NodeRecord] = rows;
    // The box is given when all rows have a height, as a partial sum would mislead. Rows of 20 and
    // 30 give 50. They are zoomed already, so the sum must not be zoomed again.
    return {
      rows,
      ...(rows.every(({ height }) => height !== undefined) && {
        x,
        y,
        width,
        height: sum(rows.map(({ height }) => height!)),
      }),
    };
  }
  // Nodes of other types end up here and get no further properties, unless they are a header or
  // footer.
  return projectHeaderFooter(node);
}

function projectText(node: TextNode): NodeRecord {
  // Looks up the start of the text, so a text that wraps is described by the line it begins on.
  const shown = findOnPages({ node, index: 0 });
  // Takes out the properties that are reshaped below or left out, so that `look` passes on the
  // rest unchanged.
  const { underline, shd, hasAutoColor, lang, noProof, border, ...look } = node.renderStyle;
  const hasUnderline = underline?.val !== undefined && underline.val !== "none";
  return {
    ...zoomed(shown?.view),
    ...look,
    text: node.value,
    length: node.length,
    lineNumber: shown?.line ? linesOf(shown.line.paragraph).indexOf(shown.line) : -1,
    charIndex: shown ? 0 : -1,
    bold: look.fontWeight === "bold",
    italic: look.fontStyle === "italic",
    underline: hasUnderline ? { has: true, color: underline.value, value: underline.val } : { has: false },
    shd: shd?.fill,
  };
}

function projectParagraph(node: ParagraphNode): NodeRecord {
  // One signed number holds both indents: 20 gives a first line of 20 and a hanging of 0, and -20
  // gives 0 and 20.
  const { start, end, firstLineHanging } = node.ind;
  return {
    alignment: node.jc,
    indent: { start, end, firstLine: Math.max(firstLineHanging, 0), hanging: Math.max(-firstLineHanging, 0) },
    lineSpacing: node.spacing?.line,
    background: node.shd?.fill,
    styleName: commandManager.document.styles.getById(node.styleId)?.name ?? "Unknown",
    lines: linesOf(node).map(({ x, y, line: { width, height } }, lineIndex) => ({
      ...zoomed({ x, y, width, height }),
      lineIndex,
    })),
    numbering: node.numberingNode && { ...node.numPr, value: node.numberingNode.value },
  };
}

function projectHeaderFooter(node: ModelTreeNode): NodeRecord | undefined {
  const [kind, owner] = [headerFooterKindOf(node), findHeaderFooterOwner(node)];
  if (!kind || !owner) return undefined;
  // A header can appear on many pages, and the first of these gives the position.
  const page = documentView.layout.pages.find((page) => page[kind]?.node === node);
  // A footer fills the space below the body. With a body at 100 that is 800 high, on a page of
  // 1000, it starts at 900 and is 100 high.
  const top = page && kind === "footer" ? page.body.y + page.body.height : 0;
  const path = pathOf(owner.section);
  return {
    ...zoomed(page && { x: 0, y: top, width: page.width, height: kind === "header" ? page.body.y : page.height - top }),
    ownerSection: { path, number: path.at(-1)! + 1 },
    node: node.snap(),
    type: owner.page,
  };
}

/**
 * Joins the lines from all pages in order, so line numbers run on when a paragraph continues on
 * the next page.
 */
function linesOf(paragraph: ModelTreeNode) {
  return documentView.layout.pages.flatMap((page) => findPagePositions(page).lines.get(paragraph) ?? []);
}

/**
 * Sentinels are left out here for `childIds` and `pathOf` alike, so an index in a path fits the
 * list of children.
 */
function childrenOf(node: ModelTreeNode): ModelTreeNode[] {
  return [...node.effectiveChildren].filter(({ isSentinel }) => !isSentinel);
}

/** Returns the index among its siblings of each ancestor below the story, and of the node itself. */
function pathOf(node: ModelTreeNode): number[] {
  const { parent } = node;
  // The root gives an empty path and ends the recursion. The second child of the third paragraph
  // in a story gets `[2, 1]`.
  return parent && node !== node.closestRoot ? [...pathOf(parent), childrenOf(parent).indexOf(node)] : [];
}

/**
 * Lets `undefined` through, so callers needn't check whether a node is shown. At a zoom of 2, an
 * `x` of 10 becomes 20.
 */
function zoomed(box: Box | undefined): Box | undefined {
  const zoom = viewport.zoom.value;
  return box && { x: box.x * zoom, y: box.y * zoom, width: box.width * zoom, height: box.height * zoom };
}
