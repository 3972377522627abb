import { boxesToShapes, type OverlayShape, overlayLayers } from "@zorvy/core";
import { type Box, viewport } from "@zorvy/graphics";
import { caretBoxOf, cellBoxes, type PageLayout, rangeBoxes } from "@zorvy/mapper";
import { compareShallow, computed, Initable, observable, reaction, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import type { ModelTreeNode } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { selectedCells } from "../positions/selectedNodes.ts";
import { showsSelection } from "../selection/activeStory.ts";
import { findOnPages } from "../selection/screen/findOnPages.ts";
import { editorTextInput } from "./EditorTextInput.ts";

const BLINK_MS = 530;
/** After this number of blinks the caret stays visible, so that an idle window does no work. Must be even. */
const MAX_BLINKS = 40;

const SELECTION_COLOR = "color-mix(in srgb, var(--tessel-color-accent) 28%, transparent)";
const RESTING_SELECTION_COLOR = "color-mix(in srgb, var(--tessel-color-text-secondary) 25%, transparent)";

interface ShownCaret extends Box {
  readonly page: PageLayout;
}

/** Draws the selection and the caret over the pages, in grey while another element has the focus. */
export class SelectionLayers extends Initable {
  @observable.ref accessor #isCaretOn = true;
  #stopBlinking = () => {};

  override init(): void {
    super.init();
    this.onDestroy(
      overlayLayers.add({ name: "selection", zIndex: 100, shapesOn: (...on) => this.#selectionOn(...on) }),
    );
    this.onDestroy(
      overlayLayers.add({ name: "caret", zIndex: 110, moves: true, shapesOn: (...on) => this.#caretOn(...on) }),
    );
    this.onDestroy(() => this.#stopBlinking());
    reaction(
      () => [editorSelection.ranges, editorTextInput.hasFocus],
      () => this.#blink(0),
      { fireImmediately: true },
    );
  }

  /** Keeps its value while the layout of later pages continues, so that nothing is redrawn. */
  @computed({ equals: compareShallow }) private get shownCaret(): ShownCaret | undefined {
    const { caret } = editorSelection;
    const shown = caret && findOnPages(caret);
    return shown && { page: shown.page, ...caretBoxOf(shown) };
  }

  @computed private get cells(): ReadonlySet<ModelTreeNode> {
    return new Set(selectedCells().map((cell) => cell.effectiveMeta?.visibleNode ?? cell));
  }

  #selectionOn(page: PageLayout, index: number): OverlayShape[] {
    const { kind, first } = editorSelection;
    if (kind === "caret" || kind === "picture" || !showsSelection(index)) return [];
    const boxes = kind === "cells" ? cellBoxes(page, this.cells) : rangeBoxes(page, first);
    return boxesToShapes(boxes, "fill", editorTextInput.hasFocus ? SELECTION_COLOR : RESTING_SELECTION_COLOR);
  }

  #caretOn(page: PageLayout, index: number): OverlayShape[] {
    const shown = this.shownCaret;
    if (shown?.page !== page || !showsSelection(index) || !this.#isCaretOn || editorTextInput.isComposing) return [];
    const { x, y, width, height } = shown;
    const { devicePixelRatio, zoom } = viewport;
    const thickness = Math.max(1, Math.round(devicePixelRatio)) / devicePixelRatio / zoom.value;
    const box = { x, y, width: width || thickness, height: height || thickness };
    const color = editorTextInput.hasFocus ? "#000" : "var(--tessel-color-text-disabled)";
    // A white edge keeps the caret visible on dark backgrounds.
    const adjacent = { ...box, ...(width ? { y: y + thickness } : { x: x + thickness }) };
    return [...boxesToShapes([adjacent], "fill", "#fff9"), ...boxesToShapes([box], "fill", color)];
  }

  #blink(count: number): void {
    this.#stopBlinking();
    this.#isCaretOn = count % 2 === 0;
    const goesOn = count < MAX_BLINKS && editorTextInput.hasFocus && editorSelection.caret;
    if (goesOn) this.#stopBlinking = startTimer(() => this.#blink(count + 1), BLINK_MS);
  }
}

export const selectionLayers = service(SelectionLayers);
