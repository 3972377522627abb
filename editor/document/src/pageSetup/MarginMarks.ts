/*
 * Puts the page margins on the rulers as marks that can be dragged. On `init`, it registers one
 * function per ruler; given a page, each function reads its section's setup and builds two marks
 * with `markOf`. Moving a mark runs `dragMargin`, and opening one runs `openPageSetup`. Positions
 * are measured from the left or top edge of the page.
 */
import { actionTable } from "@zorvy/editor-shared";
import { readSectionSetup } from "@zorvy/mapper";
import { Initable, service } from "@zorvy/signals";
import type { SectionNode } from "@zorvy/zizove";
import type { RulerContext, RulerMark } from "../rulers/RulerMark.ts";
import { rulerStore } from "../rulers/RulerStore.ts";
import { contentWidthOf, geometryOf, MIN_CONTENT_SIZE, minWidthOf } from "./geometry.ts";
import { t } from "./messages.ts";
import { dragMargin, openPageSetup } from "./pageActions.ts";

/** Adds the margins of the current page to the rulers. */
export class MarginMarks extends Initable {
  override init(): void {
    super.init();
    rulerStore.addMarks("horizontal", sideMarks);
    rulerStore.addMarks("vertical", topAndBottomMarks);
  }
}

export const marginMarks = service(MarginMarks);

/** Sections on the same page can have different side margins. */
function sideMarks({ page, column }: RulerContext): RulerMark[] {
  const { section } = column ?? page;
  if (section.destroyed) return [];
  const setup = readSectionSetup(section, undefined);
  const geometry = geometryOf(section);
  const { cols } = geometry;
  // With mirrored margins, page 2 has its right margin at position 0 and its left margin at
  // `page.width`.
  const [near, far] =
    setup.isMirrored && page.number % 2 === 0 ? (["right", "left"] as const) : (["left", "right"] as const);
  // Equal columns shrink together, so a margin can take all the width above their minimum. Of
  // unequal columns, only the adjacent one gives way.
  const roomAt = (side: "left" | "right") =>
    cols.equalWidth
      ? contentWidthOf(geometry) - minWidthOf(cols)
      : (cols.col.at(side === "left" ? 0 : -1)!.w ?? 0) - MIN_CONTENT_SIZE;
  return [
    markOf(section, near, { edge: 0, position: setup[near], room: roomAt(near) }),
    markOf(section, far, { edge: page.width, position: page.width - setup[far], room: roomAt(far) }),
  ];
}

function topAndBottomMarks({ page: { section, height } }: RulerContext): RulerMark[] {
  if (section.destroyed) return [];
  const setup = readSectionSetup(section, undefined);
  const [top, bottom] = [Math.abs(setup.top), height - Math.abs(setup.bottom)];
  const space = bottom - top - MIN_CONTENT_SIZE;
  return [
    markOf(section, "top", { edge: 0, position: top, room: space }),
    markOf(section, "bottom", { edge: height, position: bottom, room: space }),
  ];
}

/** `edge` is the position of the page edge, and `room` is how far the margin can grow into the text. */
function markOf(
  section: SectionNode,
  side: "left" | "right" | "top" | "bottom",
  { edge, position, room }: Record<"edge" | "position" | "room", number>,
): RulerMark {
  const margin = section.getPgMar()[side];
  // Marks at the right or bottom edge move inwards towards smaller positions.
  const inwards = edge ? -1 : 1;
  // The gutter is between the edge and the margin.
  const origin = position - inwards * Math.abs(margin);
  // With position 120, margin 100 and room 300, a left mark can go from 20 to 420. Negative room
  // counts as 0, so the mark can still move outwards.
  const limits = [origin, position + inwards * Math.max(0, room)];
  return {
    key: `${side}Margin`,
    label: t(`margin_${side}`),
    shape: "edge",
    position,
    origin,
    min: Math.min(...limits),
    max: Math.max(...limits),
    move(to) {
      // The sign of the margin survives a drag: if it was -50, a distance of 70 gives -70.
      const pgMar = { [side]: Math.abs(to - origin) * (margin < 0 ? -1 : 1) };
      actionTable.run(dragMargin, "Canvas", { section, pgMar });
    },
    open: () => actionTable.run(openPageSetup, "Canvas"),
  };
}
