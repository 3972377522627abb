import { type NoteNode, type NotesNode, nodesBetween } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { type FlowPosition, startOfBlock } from "../flow/FlowPosition.ts";
import type { FlowTools } from "../flow/FlowTools.ts";
import type { BlockLayout, FloatLayout, NotesLayout } from "../PageLayout.ts";

/**
 * The length of the line above notes: two inches. If a note continues from the previous page, the line has the full
 * width.
 */
const SEPARATOR_WIDTH = 192;
/** The height of the line above notes, in files that have no paragraph for it. */
const SEPARATOR_HEIGHT = 16;

/** The notes that still need space. */
export interface NoteQueue {
  readonly notes: readonly NoteNode[];
  /** The position where the first note continues if it started on the previous page. */
  readonly from?: FlowPosition;
}

export const emptyNoteQueue: NoteQueue = { notes: [] };

interface FilledNotes {
  /** Relative to its top left corner. `undefined` if no note fits. */
  readonly layout: NotesLayout | undefined;
  readonly rest: NoteQueue;
}

/** Arranges notes below their separator, as far as they fit. With `mustBegin`, adds at least one line. */
export function fillNotes(
  tools: FlowTools,
  queue: NoteQueue,
  width: number,
  height: number,
  mustBegin = false,
): FilledNotes {
  const { notes } = queue;
  if (!notes.length) return { layout: undefined, rest: queue };
  const blocks: BlockLayout[] = [];
  const floats: FloatLayout[] = [];
  let y = 0;
  const add = (from: FlowPosition, mayStayEmpty: boolean) => {
    const filled = tools.fill(from, { width, height: height - y, mayStayEmpty });
    for (const block of filled.blocks) blocks.push({ ...block, y: block.y + y });
    for (const { layout } of filled.floats) floats.push({ ...layout, y: layout.y + y });
    y += filled.height;
    return filled;
  };

  const story = (notes[0]!.parent as NotesNode).find(queue.from ? "continuationSeparator" : "separator");
  if (story) add(startOfNote(story), false);
  else y = SEPARATOR_HEIGHT;
  const length = queue.from ? width : Math.min(width, SEPARATOR_WIDTH);
  const separator = !story || hasLine(story) ? { y: y / 2, width: length } : undefined;

  let rest = emptyNoteQueue;
  for (const [index, note] of notes.entries()) {
    const filled = add((index === 0 && queue.from) || startOfNote(note), index > 0 || !mustBegin);
    if (!filled.rest) continue;
    if (!filled.blocks.length && index === 0) return { layout: undefined, rest: queue };
    rest = { notes: notes.slice(index), from: filled.blocks.length ? filled.rest : undefined };
    break;
  }
  return { layout: { x: 0, y: 0, width, height: y, blocks, floats, separator }, rest };
}

function startOfNote(note: NoteNode): FlowPosition {
  return startOfBlock(firstBlock(note)!);
}

/** Whether a separator contains a line. Authors can delete it, or replace it with text. */
function hasLine(story: NoteNode): boolean {
  return [...nodesBetween(story, story.tail!)].some(({ unsupported }) => /separator$/i.test(unsupported.__tag));
}
