/*
 * Routes plain property objects to the part of a model node that stores them. The node's class
 * decides the route: sections and paragraphs split the properties between several objects, while
 * tables, rows, cells and inline nodes put them all under one key of their own styles. Nothing
 * happens without properties, and an unknown node only causes a warning.
 */
import {
  isTextNodeBase,
  type ModelTreeNode,
  ParagraphIdentity,
  ParagraphNode,
  SectionNode,
  type Snapshot,
  TableCellNode,
  TableNode,
  TableRowNode,
} from "@zorvy/zizove";

/** The properties of a paragraph that aren't formatting. */
const OWN_KEYS = new Set(["ins", "del", "change", "tail", "unsupported"]);

/** Sets properties of a node by their names in the model, in whichever of its objects they are kept. */
export function applyProps(node: ModelTreeNode, props: Snapshot | undefined): void {
  if (!props) return;
  if (node instanceof SectionNode) {
    // Page size, margins and columns are objects of their own; the rest, such as `titlePg`,
    // belongs to the section itself.
    const { pgSz, pgMar, cols, ...own } = props;
    for (const [part, data] of [[node.pgSz, pgSz] as const, [node.pgMar, pgMar] as const, [node.cols, cols] as const]) {
      if (data) part.update(data);
    }
    node.update(own);
  } else if (node instanceof ParagraphNode) {
    const entries = Object.entries(props);
    const own = Object.fromEntries(entries.filter(([key]) => OWN_KEYS.has(key)));
    // For example, `{ jc: "center", rPr: { b: true } }` gives an empty `own`, `rPr` with `b`, and
    // `pPr` with `jc`. Empty groups are not written.
    const { rPr, ...pPr } = Object.fromEntries(entries.filter(([key]) => !OWN_KEYS.has(key)));
    if (Object.keys(own).length) node.update(own);
    if (rPr) node.styles.ownStyles.update({ rPr }, true);
    if (Object.keys(pPr).length) node.styles.ownStyles.update({ pPr }, true);
  } else if (node instanceof TableNode) node.styles.ownStyles.update({ tblPr: props }, true);
  else if (node instanceof TableRowNode) node.styles.ownStyles.update({ trPr: props }, true);
  else if (node instanceof TableCellNode) node.styles.ownStyles.update({ tcPr: props }, true);
  else if (isTextNodeBase(node) || (ParagraphIdentity.is(node.parent) && "styles" in node)) {
    (node as ParagraphNode["glyphNode"]).styles.ownStyles.update({ rPr: props }, true);
  } else console.warn(`There is no props apply strategy for ${node._typeName}! Properties weren't applied!`);
}
