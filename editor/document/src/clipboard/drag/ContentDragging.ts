/*
 * Lets the user drag selected content, or an inline picture that the press itself selects, to
 * another place in the document, and takes in text dragged from other applications or windows. A
 * press returns a gesture whose moves update one shared target position, which an overlay layer
 * draws as a caret; the release hands that position to `dropSelected`. Browser drag events set the
 * same target, but their content, like that arriving from another window, is pasted at the caret
 * instead of moved.
 */
import { boxesToShapes, type OverlayShape, overlayLayers } from "@zorvy/core";
import { appStore, documentFocus, isMacOS, pendingEdits } from "@zorvy/editor-shared";
import { type ClipboardContent, crossWindowDrag, isOutsideWindow } from "@zorvy/editor-shared/clipboard";
import { viewport } from "@zorvy/graphics";
import { caretBoxOf, type PageLayout } from "@zorvy/mapper";
import { Initable, observable, service } from "@zorvy/signals";
import { type MapperCursor, TreePictureNode } from "@zorvy/zizove";
import { selectPicture } from "../../pictures/selectPicture.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { type HitTarget, hitTargetAt } from "../../selection/pointer/HitTarget.ts";
import { pointerInput } from "../../selection/pointer/PointerInput.ts";
import type { PointerGesture } from "../../selection/pointer/PointerTool.ts";
import { isInSelection } from "../../selection/pointer/textSelectionTool.ts";
import { findOnPages } from "../../selection/screen/findOnPages.ts";
import { selectionReveal } from "../../selection/screen/SelectionReveal.ts";
import { documentView } from "../../view/DocumentView.ts";
import { clipboardService } from "../ClipboardService.ts";
import { exportClipboardContent } from "../copy/exportClipboardContent.ts";
import { dropSelected, loadMoveCommands } from "./dropSelected.ts";
import { isInOrNextTo } from "./isInOrNextTo.ts";

/** Handles dragging the selection, and dropping text from other applications. */
export class ContentDragging extends Initable {
  /** The position where the content would be dropped. */
  @observable.ref accessor #target: MapperCursor | undefined;

  override init(): void {
    super.init();
    const cursorAt = (hit: HitTarget) => (isOnContent(hit) ? "default" : undefined);
    this.onDestroy(pointerInput.addTool({ order: 45, cursorAt, press: (hit) => this.#press(hit) }));
    this.onDestroy(overlayLayers.add({ name: "drop-caret", zIndex: 120, shapesOn: (page) => this.#caretOn(page) }));
    const listening = new AbortController();
    const options = { signal: listening.signal };
    this.onDestroy(() => listening.abort());
    document.addEventListener("dragover", (event) => this.#dragOver(event), options);
    document.addEventListener("dragleave", () => (this.#target = undefined), options);
    document.addEventListener("drop", (event) => this.#drop(event), options);
    this.onDestroy(
      crossWindowDrag.arrived(({ content, place }) => {
        // Content is ignored if the document is read-only or the place lies outside the viewport
        // element, and also if no text position is found there.
        const isWelcome = !appStore.isReadonly && viewport.element?.contains(place.target as Node);
        const target = isWelcome ? hitTargetAt(place)?.textCursor : undefined;
        if (target) this.#insert(target, content);
      }),
    );
  }

  #press(pressed: HitTarget): PointerGesture | undefined {
    const { button, detail, shiftKey } = pressed.originalEvent;
    // A second click of a double click has a `detail` of 2, so neither it nor a press with Shift
    // or another button starts a drag.
    if (button !== 0 || detail > 1 || shiftKey) return undefined;
    // The order matters: `selectInlinePicture` changes the selection, so it runs only if the press
    // isn't on the selected content already.
    if (!isOnContent(pressed) && !selectInlinePicture(pressed)) return undefined;
    // Read after the check above, which may have just selected a picture. The identity of this
    // array later shows whether the selection is still the pressed one.
    const { ranges } = editorSelection;
    // Loading starts at the press, so the commands may be ready by the time of the drop.
    const commands = loadMoveCommands();
    const { style } = documentView.pages!.element;
    const end = () => {
      this.#target = undefined;
      style.cursor = "";
    };
    // Moving content into itself or to its own edge would change nothing, so there is no target
    // there, but a copy may go there. The modifier is read from each event, so pressing or
    // releasing the key during the drag switches between the two.
    const targetOf = ({ textCursor: cursor, area, originalEvent }: HitTarget) => {
      const isInside =
        cursor && !isDragCopyModifier(originalEvent) && ranges.some((range) => isInOrNextTo(range, cursor));
      // The user may have changed the selection by a key during the drag.
      return isInside || area === "notes" || editorSelection.ranges !== ranges ? undefined : cursor;
    };
    return {
      movesContent: true,
      move: (hit) => {
        this.#target = targetOf(hit);
        style.cursor = isDragCopyModifier(hit.originalEvent) ? "copy" : "grabbing";
      },
      // The press left the selection alone because a drag could follow. Without a drag, the click
      // has to place the caret or select the picture.
      click: ({ picture, textCursor }) =>
        picture ? selectPicture(picture.node) : editorSelection.setCaret(textCursor!),
      drop: (hit) => {
        // Computed again from the release, since the modifier or the selection may have changed
        // after the last move.
        const target = targetOf(hit);
        end();
        if (target) void dropSelected(target, isDragCopyModifier(hit.originalEvent), commands);
      },
      cancel: (release) => {
        end();
        if (release && isOutsideWindow(release)) dropOnOtherWindow(release);
      },
    };
  }

  /** Files are handled by other features. */
  #dragOver(event: DragEvent): void {
    const { dataTransfer, target } = event;
    const types = dataTransfer?.types ?? [];
    // A drag can list `Files` together with text or HTML, and is then left out too.
    const isText = !types.includes("Files") && (types.includes("text/plain") || types.includes("text/html"));
    const isWelcome = isText && !appStore.isReadonly && viewport.element?.contains(target as Node);
    this.#target = isWelcome ? hitTargetAt(event)?.textCursor : undefined;
    if (!this.#target) return;
    // Cancelling `dragover` tells the browser that a drop is allowed here.
    event.preventDefault();
    dataTransfer!.dropEffect = "copy";
  }

  #drop(event: DragEvent): void {
    // Repeats the check for the final position, and cancels the browser's own handling of the drop
    // if there is a target.
    this.#dragOver(event);
    if (!this.#target) return;
    // The browser gives access to the data only during the event, so both strings are read before
    // the asynchronous paste starts.
    const content = {
      html: event.dataTransfer!.getData("text/html"),
      plainText: event.dataTransfer!.getData("text/plain"),
    };
    this.#insert(this.#target, content);
    this.#target = undefined;
  }

  #insert(target: MapperCursor, content: ClipboardContent): void {
    // `pasteFrom` isn't told the target, so the caret has to be there first.
    editorSelection.setCaret(target);
    documentFocus.focus();
    pendingEdits.add(clipboardService.pasteFrom(async () => content, { selectPasted: true, areWords: true }));
  }

  #caretOn(page: PageLayout): OverlayShape[] {
    const shown = this.#target && findOnPages(this.#target);
    // Without a target, `shown` is undefined and no page draws a caret.
    if (shown?.page !== page) return [];
    const box = caretBoxOf(shown);
    // Dividing by the zoom keeps the bar equally thick on the screen: 1 at a zoom of 2, and 4 at a
    // zoom of 0.5. It replaces only a side of the box that is 0.
    const thickness = 2 / viewport.zoom.value;
    const bar = { ...box, width: box.width || thickness, height: box.height || thickness };
    return boxesToShapes([bar], "fill", "var(--tessel-color-accent)");
  }
}

export const contentDragging = service(ContentDragging);

/** If the selection was dropped on another window of the application, sends it there. */
function dropOnOtherWindow(release: MouseEvent): void {
  // Nothing is deleted here, so the other window receives a copy.
  const forms = exportClipboardContent(editorSelection.ranges);
  if (forms) void crossWindowDrag.sendDropped(release, forms);
}

/** A picture that floats or is the only selected object is dragged by `pictureTool`. */
function isOnContent(hit: HitTarget): boolean {
  const isPicture = editorSelection.kind === "picture" || (hit.picture && hit.picture.layer !== "inline");
  return !isPicture && !appStore.isReadonly && isInSelection(hit);
}

/** Selects the inline picture under the pointer. Returns whether there is one that can be dragged. */
function selectInlinePicture({ picture }: HitTarget): boolean {
  if (appStore.isReadonly || picture?.layer !== "inline" || !TreePictureNode.is(picture.node)) return false;
  selectPicture(picture.node);
  selectionReveal.cancel();
  return true;
}

function isDragCopyModifier({ altKey, ctrlKey }: MouseEvent): boolean {
  // On macOS, Ctrl with a click stands for a secondary click, so Option is the key for copying
  // there.
  return isMacOS ? altKey : ctrlKey;
}
