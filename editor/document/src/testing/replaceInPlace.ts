import { assert } from "@zorvy/utils";
import {
  ComplexFieldHyperlinkIdentity,
  compareNodes,
  FieldLockNode,
  type ModelTreeNode,
  nodesBetween,
  Ordering,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  TocIdentity,
} from "@zorvy/zizove";
import { beforeCommand } from "../editing/command.ts";
import { isNonFormField, isStartMarker, otherMarkerOf } from "../editing/markers.ts";
import { fieldsAround } from "../fields/fieldsAround.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { characterBefore, lastNodeOf } from "../positions/positions.ts";
import { markerNestingOf } from "../typing/deleteRange.ts";

type Pair = readonly [start: ModelTreeNode, end: ModelTreeNode];

/**
 * Runs a command that replaces the selection by text, and throws unless the new text is in the same links, comments,
 * bookmarks and content controls as the old. Excludes computed fields, which are deleted with their result, and tables
 * of contents, because pasted text is put after them. If only the end of a paragraph is selected, the text belongs to
 * what is before it.
 */
export function replaceInPlace(command: () => unknown): void {
  let pairs = pairsAroundSelection();
  // If other users have changed the selected text, the command may use the selection from before that.
  const stopWatching = beforeCommand(() => {
    const meant = new Set(pairsAroundSelection().map(([start]) => start._id));
    pairs = pairs.filter(([start]) => meant.has(start._id));
  });
  command();
  stopWatching();
  const word = editorSelection.caret && characterBefore(editorSelection.caret)?.from.node;
  if (!word) return;
  for (const pair of pairs) {
    const isHeld = pair.every((mark) => !mark.destroyed) && isWithin(pair, word);
    assert(isHeld, `The new words stand outside the ${pair[0]._typeName} ${pair[0]._id} that held the old ones`);
  }
}

function pairsAroundSelection(): Pair[] {
  const { kind, first } = editorSelection;
  const [from, to] = [first.from.node, lastNodeOf(first.to.node)];
  if (kind !== "text" || ParagraphGlyphIdentity.is(from) || fieldsAround(from).some(TocIdentity.is)) return [];
  return pairsBefore(from).filter((pair) => isWithin(pair, from) && isWithin(pair, to));
}

function pairsBefore(node: ModelTreeNode): Pair[] {
  const marks = [...nodesBetween(node.closestRoot.head!, node)].filter(
    (mark) => isStartMarker(mark) && !(isNonFormField(mark) && !ComplexFieldHyperlinkIdentity.is(mark)),
  );
  const pairs = marks.flatMap((mark): Pair[] => {
    const end = otherMarkerOf(mark);
    return end ? [[mark, end]] : [];
  });
  return ParagraphIdentity.is(node.parent) ? [...pairs, ...controlsIn(node.parent)] : pairs;
}

function controlsIn(paragraph: ModelTreeNode): Pair[] {
  const open: ModelTreeNode[] = [];
  const pairs: Pair[] = [];
  for (const node of paragraph.stableChildren) {
    if (node instanceof FieldLockNode || !node.unsupported.__opens === !node.unsupported.__closes) continue;
    const start = markerNestingOf(node) > 0 ? void open.push(node) : open.pop();
    if (start) pairs.push([start, node]);
  }
  return pairs;
}

function isWithin([start, end]: Pair, node: ModelTreeNode): boolean {
  return compareNodes(start, node) === Ordering.LT && compareNodes(node, end) === Ordering.LT;
}
