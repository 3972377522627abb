import { toastStore } from "@zorvy/design-system/core";
import { containsPoint, isOnFrame } from "@zorvy/mapper";
import { type CursorLike, type MapperCursor, Ordering, type Range } from "@zorvy/zizove";
import { promptAround } from "../../editing/promptAround.ts";
import { stableCursors } from "../../instructions/StableCursors.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import { before, characterAfter, endOf, paragraphOf, startOf, toCaret } from "../../places/places.ts";
import { caretRange, comparePlaces, rangeBetween } from "../../places/rangeBetween.ts";
import { t } from "../messages.ts";
import { selectionFocusStore } from "../SelectionFocusStore.ts";
import { selectionReveal } from "../screen/SelectionReveal.ts";
import { wordRange } from "../words.ts";
import { focusReadOnlyText } from "./focusReadOnlyText.ts";
import type { HitTarget } from "./HitTarget.ts";
import type { PointerGesture, PointerTool } from "./PointerTool.ts";

/** So far inside its edge a text box is aimed at for its text, and not as a whole, in pixels at zoom 1. */
const TEXT_BOX_RIM = 5;

/** What one click selects, what two do, and three. */
const units: readonly ((cursor: CursorLike) => Range)[] = [caretRange, wordRange, paragraphRange];

/** Puts the caret into the text, and selects by characters, words or paragraphs. */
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
      enterPrompt(hit);
      return gesture;
    }
    return {};
  },
};

/** Which text that can't be edited a hit is on, if any. */
export function readOnlyTextAt({ area, picture, modelXY }: HitTarget): "notes" | "text_box" | undefined {
  if (!picture) return area === "notes" ? "notes" : undefined;
  const hasText = picture.figure?.shapes.some(({ content }) => content);
  return hasText && isOnFrame(picture.frame, modelXY, -TEXT_BOX_RIM) ? "text_box" : undefined;
}

function enterReadOnlyText({ picture, textCursor }: HitTarget, kind: "notes" | "text_box"): void {
  toastStore.create({ id: "read-only-text", feedback: "info", title: t(kind), children: t("kept") });
  // A text box may float far from the words that it belongs to.
  const cursor = picture ? toCaret(before(picture.node)) : textCursor;
  const place = cursor && stableCursors.keep(cursor);
  focusReadOnlyText(t(kind), {
    goThere: () => place && editorSelection.setCaret(place.cursor),
    leave: () => place && stableCursors.release(place),
  });
}

/** Whether a hit is on something that is selected, and not merely nearest to it. */
export function isInSelection({ textCursor, modelNode, cell }: HitTarget): boolean {
  const { kind } = editorSelection;
  if (!textCursor || kind === "caret" || !(kind === "cells" ? cell : modelNode)) return false;
  return editorSelection.findIntersection(textCursor) !== undefined;
}

/** A context menu is about the selection if it is asked for inside that, and otherwise about the place. */
export function selectForContextMenu(hit: HitTarget, unit: "caret" | "word"): void {
  const { textCursor } = hit;
  const readOnly = readOnlyTextAt(hit);
  if (readOnly) enterReadOnlyText(hit, readOnly);
  if (!textCursor || readOnly || (!editorSelection.caret && editorSelection.findIntersection(textCursor))) return;
  editorSelection.select(unit === "word" ? wordRange(textCursor) : caretRange(textCursor));
  enterPrompt(hit);
  selectionReveal.cancel();
}

/**
 * A click on the first letter of a control's prompt is one into the control, even if the caret comes to stand before
 * that.
 */
function enterPrompt({ modelNode }: HitTarget): void {
  const { caret } = editorSelection;
  const prompt = caret && modelNode && promptAround(modelNode);
  if (prompt && characterAfter(caret).from.isEqual(prompt.from)) editorSelection.next = { place: prompt.from };
}

/** The words of a paragraph without its mark: what is typed or pasted in their place leaves the next one alone. */
function paragraphRange(cursor: CursorLike): Range {
  const paragraph = paragraphOf(cursor);
  return rangeBetween(startOf(paragraph), endOf(paragraph));
}

/** The unit in which the gesture begins stays selected, to whichever side it goes on. */
function selectFrom(start: MapperCursor, by: "anchor" | ((cursor: CursorLike) => Range)): PointerGesture {
  const unitAt = by === "anchor" ? caretRange : by;
  const origin = by === "anchor" ? caretRange(selectionFocusStore.ends.anchor) : unitAt(start);
  const extendByUnit = (cursor: MapperCursor | undefined) => {
    // A key may have deleted the beginning meanwhile.
    if (!cursor || origin.from.node.destroyed || origin.to.node.destroyed) return;
    const unit = unitAt(cursor);
    const isBackward = comparePlaces(characterAfter(unit.from).from, characterAfter(origin.from).from) === Ordering.LT;
    const [anchor, head] = isBackward ? [origin.to, unit.from] : [origin.from, unit.to];
    selectionFocusStore.select({ anchor: toCaret(anchor), focusPointer: toCaret(head) });
    // What is under the pointer must stay there.
    selectionReveal.cancel();
  };
  extendByUnit(start);
  return { move: ({ textCursor }) => extendByUnit(textCursor) };
}
