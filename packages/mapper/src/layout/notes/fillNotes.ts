import { type NoteNode, type NotesNode, nodesBetween } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { beginningOf, type FlowPlace } from "../flow/FlowPlace.ts";
import type { FlowTools } from "../flow/FlowTools.ts";
import type { BlockLayout, FloatLayout, NotesLayout } from "../PageLayout.ts";

/** The line above notes is two inches long. Above one that has begun on the page before, it runs across the page. */
const SEPARATOR_WIDTH = 192;
/** The room of that line, in files that have no paragraph for it. */
const SEPARATOR_HEIGHT = 16;

/** Notes that wait for room. */
export interface NoteQueue {
  readonly notes: readonly NoteNode[];
  /** Where the first one goes on, when it has begun on the page before. */
  readonly from?: FlowPlace;
}

export const noNotes: NoteQueue = { notes: [] };

interface FilledNotes {
  /** With its corner at 0. Nothing when no note has found room. */
  readonly layout: NotesLayout | undefined;
  readonly rest: NoteQueue;
}

/** Puts notes below their separator and each other, as far as there is room. With `mustBegin` a line at least. */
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
  const add = (from: FlowPlace, mayStayEmpty: boolean) => {
    const filled = tools.fill(from, { width, height: height - y, mayStayEmpty });
    for (const block of filled.blocks) blocks.push({ ...block, y: block.y + y });
    for (const { layout } of filled.floats) floats.push({ ...layout, y: layout.y + y });
    y += filled.height;
    return filled;
  };

  const story = (notes[0]!.parent as NotesNode).find(queue.from ? "continuationSeparator" : "separator");
  if (story) add(beginningOfNote(story), false);
  else y = SEPARATOR_HEIGHT;
  const length = queue.from ? width : Math.min(width, SEPARATOR_WIDTH);
  const separator = !story || hasLine(story) ? { y: y / 2, width: length } : undefined;

  let rest = noNotes;
  for (const [index, note] of notes.entries()) {
    const filled = add((index === 0 && queue.from) || beginningOfNote(note), index > 0 || !mustBegin);
    if (!filled.rest) continue;
    if (!filled.blocks.length && index === 0) return { layout: undefined, rest: queue };
    rest = { notes: notes.slice(index), from: filled.blocks.length ? filled.rest : undefined };
    break;
  }
  return { layout: { x: 0, y: 0, width, height: y, blocks, floats, separator }, rest };
}

function beginningOfNote(note: NoteNode): FlowPlace {
  return beginningOf(firstBlock(note)!);
}

/** Authors may have deleted the line from its paragraph, or put text in its place. */
function hasLine(story: NoteNode): boolean {
  return [...nodesBetween(story, story.tail!)].some(({ unsupported }) => /separator$/i.test(unsupported.__tag));
}
