import {
  DelRevisionNode,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  type ParagraphNode,
  type RevisionNode,
} from "@zorvy/zizove";

/**
 * Of deletions that are about to be accepted, returns those of paragraphs' marks that have to stay: others have written into the deleted paragraph,
 * and their words would run into the next one.
 */
export function keptDeletions(accepted: readonly RevisionNode[]): RevisionNode[] {
  const settled = new Set(accepted);
  const isGoing = ({ del }: ModelTreeNode) => del !== undefined && settled.has(del);
  const leftIn = (paragraph: ModelTreeNode) =>
    [...paragraph.stableChildren].filter((child) => child.length && !child.isSentinel && !isGoing(child));
  return accepted.filter((deletion) => {
    const mark = deletion.getTreeNode()!;
    if (!DelRevisionNode.is(deletion) || !ParagraphGlyphIdentity.is(mark)) return false;
    const paragraph = mark.parent as ParagraphNode;
    const left = leftIn(paragraph);
    if (!left.length || paragraph.glyphNode.isSectionSplitter()) return false;
    const { prevSibling: above } = paragraph;
    // It is the rest of the paragraph above otherwise.
    const beginsHere = !above?.tail || !isGoing(above.tail) || !leftIn(above).length;
    return beginsHere && left.every(({ ins }) => ins && !haveOneAuthor(ins, deletion));
  });
}

/** Namesakes work in different pages, which files don't know. */
function haveOneAuthor(a: RevisionNode, b: RevisionNode): boolean {
  return a.author.name === b.author.name && a.unsupported.__page === b.unsupported.__page;
}
