import type { MapperCursor, ParagraphNode } from "@zorvy/zizove";
import { before } from "../places/places.ts";
import { firstPlaceFrom, goTo, visibleTextOf } from "./navigation.ts";

/** The level of a heading that says nothing about it. */
const UNKNOWN_LEVEL = 8;

/** A heading, as the outline lists it. All that it tells is observed. */
export class OutlineItem {
  constructor(readonly heading: ParagraphNode) {}

  get id(): string {
    return this.heading._id;
  }

  /** From 1; the title of the document has 0. */
  get lvl(): number {
    const { outlineLvl, styleId, root } = this.heading;
    if (outlineLvl !== undefined) return outlineLvl + 1;
    return extractLvlFromStyleName(root.styles?.getById(styleId)?.name) ?? UNKNOWN_LEVEL;
  }

  /** The heading's number in its list. */
  get mark(): string | undefined {
    return this.heading.numberingNode?.value;
  }

  get text(): string {
    return visibleTextOf(this.heading);
  }

  /** Where the heading begins, behind any break that brings it to another page. */
  get startCursor(): MapperCursor {
    return before(firstPlaceFrom(this.heading.firstChild!));
  }

  onClick(): void {
    goTo(this.startCursor);
  }
}

export function extractLvlFromStyleName(name: string | undefined): number | undefined {
  if (name?.toLowerCase() === "title") return 0;
  const digits = /\d+$/.exec(name ?? "");
  return digits ? Number(digits[0]) : undefined;
}
