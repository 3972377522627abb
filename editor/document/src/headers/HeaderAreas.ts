import { activeHeaderFooter, boxesToShapes, type OverlayShape, overlayLayers } from "@zorvy/core";
import { containsPoint, hitPage, type PageLayout } from "@zorvy/mapper";
import { Initable, service } from "@zorvy/signals";
import { type HeaderFooterKind, headerFooterKinds } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import type { HitTarget } from "../selection/pointer/HitTarget.ts";
import { pointerInput } from "../selection/pointer/PointerInput.ts";
import type { PointerTool } from "../selection/pointer/PointerTool.ts";
import { selectionReveal } from "../selection/screen/SelectionReveal.ts";
import { areaControllers } from "./areaControllers.ts";
import { headerEditing } from "./HeaderEditing.ts";

/** Lets users enter and leave headers and footers by clicks, and dims the body while one of them is edited. */
export class HeaderAreas extends Initable {
  override init(): void {
    super.init();
    this.onDestroy(pointerInput.addTool(headerTool));
    this.onDestroy(overlayLayers.add({ name: "headerAreas", zIndex: 90, shapesOn: bodyVeilOn }));
  }
}

export const headerAreas = service(HeaderAreas);

/** A double click enters or leaves. While a header or footer is being edited, a single click enters another one. */
const headerTool: PointerTool = {
  order: 5,
  cursorAt: (hit) => (activeHeaderFooter.isActive && !areaAt(hit) && !isOnEdited(hit) ? "default" : undefined),
  press(hit) {
    const { button, detail } = hit.originalEvent;
    const isDouble = button === 0 && detail === 2;
    const area = areaAt(hit);
    if (!activeHeaderFooter.isActive) {
      // A body object that extends into the margin belongs to the body.
      if (!isDouble || !area || hit.modelNode) return undefined;
      enterAt(hit, area);
    } else if (isOnEdited(hit)) return headerEditing.isVacant ? {} : undefined;
    else if (area) enterAt(hit, area);
    else if (isDouble) {
      headerEditing.leave(hitPage(hit.page, hit.modelXY, fileStore.document!).textCursor);
      selectionReveal.cancel();
    }
    return {};
  },
};

function areaAt({ page, modelXY }: HitTarget): HeaderFooterKind | undefined {
  return headerFooterKinds.find((kind) => containsPoint(areaControllers[kind].getArea(page), modelXY));
}

/** A picture in a header can be anywhere on the page. */
function isOnEdited(hit: HitTarget): boolean {
  const { page, kind } = activeHeaderFooter;
  return hit.pageIndex === page && (areaAt(hit) === kind || (!headerEditing.isVacant && hit.modelNode !== undefined));
}

function enterAt(hit: HitTarget, kind: HeaderFooterKind): void {
  // The hit must be tested first, because entering may scroll the page.
  const story = hit.page[kind]?.node;
  const cursor = story && hitPage(hit.page, hit.modelXY, story).textCursor;
  headerEditing.enter(hit.pageIndex, kind);
  if (cursor) editorSelection.setCaret(cursor);
}

function bodyVeilOn(page: PageLayout): OverlayShape[] {
  if (!activeHeaderFooter.isActive) return [];
  const { width, body } = page;
  const lines = headerFooterKinds.map((kind) => ({
    x: 0,
    y: areaControllers[kind].getControlPositionY(page),
    width,
    height: 0,
  }));
  return [
    ...boxesToShapes([{ ...body, x: 0, width }], "fill", "#ffffff8c"),
    ...boxesToShapes(lines, "dotted", "var(--tessel-color-accent)"),
  ];
}
