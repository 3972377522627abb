import { toastStore } from "@zorvy/design-system/core";
import { containsPoint, isOnFrame } from "@zorvy/mapper";
import { type CursorLike, type MapperCursor, Ordering, type Range } from "@zorvy/zizove";
import { placeholderTextAround } from "../../editing/placeholderTextAround.ts";
import { stableCursors } from "../../instructions/StableCursors.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import {
  characterAfter,
  cursorBefore,
  endOf,
  paragraphOf,
  startOf,
  toCaretPosition,
} from "../../positions/positions.ts";
import { caretRange, compareCursors, rangeBetween } from "../../positions/rangeBetween.ts";
import { t } from "../messages.ts";
import { selectionFocusStore } from "../SelectionFocusStore.ts";
import { selectionReveal } from "../screen/SelectionReveal.ts";
import { wordRange } from "../words.ts";
import { focusReadOnlyText } from "./focusReadOnlyText.ts";
import type { HitTarget } from "./HitTarget.ts";
import type { PointerGesture, PointerTool } from "./PointerTool.ts";

/**
 * Distance from the edge of a text box, in pixels at zoom 1, within which a press selects the box instead of its text.
 */
const TEXT_BOX_EDGE = 5;

/** What a single, double and triple click select. */
const units: readonly ((cursor: CursorLike) => Range)[] = [caretRange, wordRange, paragraphRange];

/** Sets the caret, and selects by characters, words or paragraphs. */
export const textSelectionTool: PointerTool = {
  order: 100,
  cursorAt: (hit) =>
    containsPoint({ ...hit.page, x: 0, y: 0 }, hit.modelXY) && !readOnlyTextAt(hit) ? "text" : undefined,
  press(hit) {
    const { button, detail, shiftKey } = hit.originalEvent;
    const readOnly = readOnlyTextAt(hit);
    if (button !== 0) selectForContextMenu(hit, "caret");
    else if (readOnly) enterReadOnlyText(hit, readOnly);
    else if (hit.textCursor) {
      const unit = units[Math.min(detail, units.length) - 1] ?? caretRange;
      const gesture = selectFrom(hit.textCursor, shiftKey ? "anchor" : unit);
      enterPlaceholderText(hit);
      return gesture;
    }
    return {};
  },
};

/** Returns the kind of read-only text at a hit, or `undefined`. */
export function readOnlyTextAt({ area, picture, modelXY }: HitTarget): "notes" | "text_box" | undefined {
  if (!picture) return area === "notes" ? "notes" : undefined;
  const hasText = picture.figure?.shapes.some(({ content }) => content);
  return hasText && isOnFrame(picture.frame, modelXY, -TEXT_BOX_EDGE) ? "text_box" : undefined;
}

function enterReadOnlyText({ picture, textCursor }: HitTarget, kind: "notes" | "text_box"): void {
  toastStore.create({ id: "read-only-text", feedback: "info", title: t(kind), children: t("kept") });
  // A text box may float far from its anchor.
  const cursor = picture ? toCaretPosition(cursorBefore(picture.node)) : textCursor;
  const position = cursor && stableCursors.keep(cursor);
  focusReadOnlyText(t(kind), {
    goThere: () => position && editorSelection.setCaret(position.cursor),
    leave: () => position && stableCursors.release(position),
  });
}

/** Whether a hit is on the selection itself, not only nearest to it. */
export function isInSelection({ textCursor, modelNode, cell }: HitTarget): boolean {
  const { kind } = editorSelection;
  if (!textCursor || kind === "caret" || !(kind === "cells" ? cell : modelNode)) return false;
  return editorSelection.findIntersection(textCursor) !== undefined;
}

/** Prepares the selection for a context menu: keeps it if the hit is inside, otherwise selects at the hit. */
export function selectForContextMenu(hit: HitTarget, unit: "caret" | "word"): void {
  const { textCursor } = hit;
  const readOnly = readOnlyTextAt(hit);
  if (readOnly) enterReadOnlyText(hit, readOnly);
  if (!textCursor || readOnly || (!editorSelection.caret && editorSelection.findIntersection(textCursor))) return;
  editorSelection.select(unit === "word" ? wordRange(textCursor) : caretRange(textCursor));
  enterPlaceholderText(hit);
  selectionReveal.cancel();
}

/** A click on the first letter of placeholder text puts the caret into the content control, not before it. */
function enterPlaceholderText({ modelNode }: HitTarget): void {
  const { caret } = editorSelection;
  const placeholder = caret && modelNode && placeholderTextAround(modelNode);
  if (placeholder && characterAfter(caret).from.isEqual(placeholder.from))
    editorSelection.typingState = { position: placeholder.from };
}

/**
 * Returns the text of a paragraph without its mark, so that typing or pasting over it doesn't affect the next
 * paragraph.
 */
function paragraphRange(cursor: CursorLike): Range {
  const paragraph = paragraphOf(cursor);
  return rangeBetween(startOf(paragraph), endOf(paragraph));
}

/** Selects by units. The first unit stays selected in whichever direction the pointer moves. */
function selectFrom(start: MapperCursor, by: "anchor" | ((cursor: CursorLike) => Range)): PointerGesture {
  const unitAt = by === "anchor" ? caretRange : by;
  const origin = by === "anchor" ? caretRange(selectionFocusStore.ends.anchor) : unitAt(start);
  const extendByUnit = (cursor: MapperCursor | undefined) => {
    // The user may have deleted the start by a key since then.
    if (!cursor || origin.from.node.destroyed || origin.to.node.destroyed) return;
    const unit = unitAt(cursor);
    const isBackward = compareCursors(characterAfter(unit.from).from, characterAfter(origin.from).from) === Ordering.LT;
    const [anchor, head] = isBackward ? [origin.to, unit.from] : [origin.from, unit.to];
    selectionFocusStore.select({ anchor: toCaretPosition(anchor), focusPointer: toCaretPosition(head) });
    // Scrolling would move the content away from the pointer.
    selectionReveal.cancel();
  };
  extendByUnit(start);
  return { move: ({ textCursor }) => extendByUnit(textCursor) };
}
