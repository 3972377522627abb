/*
 * Simulates copying, cutting, pasting and dragging for random tests, without the system clipboard.
 * Copy and cut store serialized content under the current document, and a later paste reads it, so
 * a paste before any copy does nothing. A cut also stores its move, which lets the next pastes
 * bring back the original content or track the insertion as part of that move. Dragging uses
 * neither store.
 */
import type { SeededRandom } from "@zorvy/utils/testing";
import { copyRangesToModelFragment } from "../clipboard/copy/copyRanges.ts";
import { cutToMove, type RestoreCut } from "../clipboard/cutToMove.ts";
import { dropContent } from "../clipboard/drag/dropContent.ts";
import type { Fragment } from "../clipboard/Fragment.ts";
import { pasteFragment, pasteText } from "../clipboard/paste/pasteFragment.ts";
import { pasteMoved } from "../clipboard/paste/pasteMoved.ts";
import { cutContentWithRevisions } from "../clipboard/paste/preparePaste.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { toCaretPosition } from "../positions/positions.ts";
import { wordRange } from "../selection/words.ts";
import { beginMove, isMovePending, type TextMove, trackAsMove } from "../tracking/newRevision.ts";
import type { RandomCommand } from "./randomCommands.ts";
import { replaceInPlace } from "./replaceInPlace.ts";
import { selectAtRandom } from "./selectAtRandom.ts";

/** The serialized clipboard content of each document. */
const clipboards = new WeakMap<object, string>();
/**
 * Has an entry only while the stored content comes from a cut. The weak keys let entries go
 * together with their documents.
 */
const cuts = new WeakMap<object, { readonly move: TextMove; readonly bringBack: RestoreCut }>();

/**
 * Returns false if there is nothing to copy, and then keeps the earlier content and the earlier
 * cut.
 */
function copy(keepsChanges = false): boolean {
  const fragment = copyRangesToModelFragment(editorSelection.ranges);
  if (!fragment) return false;
  const withChanges = keepsChanges ? copyRangesToModelFragment(editorSelection.ranges, true) : undefined;
  clipboards.set(commandManager.document, JSON.stringify({ ...fragment, withChanges }));
  // A new copy ends an earlier cut, so that its content is no longer brought back.
  cuts.delete(commandManager.document);
  return true;
}

function cut(): void {
  // The copy has to come first: it reads the ranges before they are cut, and it deletes the entry
  // that is set below. The second version of the content is only made while tracking is off.
  if (!copy(!trackingSwitch.isTracking)) return;
  const move = beginMove();
  cuts.set(commandManager.document, { move, bringBack: cutToMove(editorSelection.ranges, move) });
}

/** Every third paste simulates content from another window. */
function paste(dice: SeededRandom): void {
  const text = clipboards.get(commandManager.document);
  const cut = cuts.get(commandManager.document);
  // If `pasteMoved` succeeds, the paste is complete and the serialized content isn't needed.
  if (!text || (cut && pasteMoved(cut.bringBack))) return;
  const fragment: Fragment = JSON.parse(text);
  // A function, because `trackAsMove` has to run the paste itself.
  const pasteHere = () => pasteFragment(cutContentWithRevisions(fragment) ?? fragment);
  // `below(3)` gives 0, 1 or 2, and 0 comes here. This branch passes by both the pending move and
  // `cutContentWithRevisions`.
  if (!dice.below(3)) pasteFragment({ ...fragment, source: { ...fragment.source!, copySourceId: "" } });
  else if (cut && isMovePending(cut.move)) trackAsMove(pasteHere, cut.move);
  else pasteHere();
}

/** Users often drag a word that they have selected by a double click. */
function drag(dice: SeededRandom, isCopy: boolean): void {
  const { caret, ranges } = editorSelection;
  const dragged = caret ? [wordRange(caret)] : ranges;
  // A caret that isn't at a word gives an empty range, so there is nothing to drag.
  if (dragged[0]!.isCaret) return;
  // Moves the selection to find a place for the drop. The dragged ranges must be read before this,
  // or the target itself would be dragged.
  selectAtRandom(commandManager.document, dice);
  dropContent(toCaretPosition(editorSelection.first.from), dragged, isCopy);
}

export const randomClipboardCommands: Readonly<Record<string, RandomCommand>> = {
  copy: { weight: 2, run: () => copy() },
  cut: { run: cut },
  paste: { weight: 2, run: paste },
  pasteWord: { run: () => replaceInPlace(() => pasteText("слово")) },
  pasteText: { run: (dice) => pasteText(dice.pick(["слово", "one\r\n\r\ntwo\tthree\v\0", "line\n"])) },
  dropContent: { weight: 2, isMove: true, run: (dice) => drag(dice, false) },
  dropCopy: { run: (dice) => drag(dice, true) },
};
