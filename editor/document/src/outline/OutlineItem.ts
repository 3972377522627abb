import type { MapperCursor, ParagraphNode } from "@zorvy/zizove";
import { cursorBefore } from "../positions/positions.ts";
import { firstVisibleNodeFrom, goToPosition, visibleTextOf } from "./navigation.ts";

/** The level of a heading whose level is unknown. */
const UNKNOWN_LEVEL = 8;

/** A heading in the outline. Its properties are observable. */
export class OutlineItem {
  constructor(readonly heading: ParagraphNode) {}

  get id(): string {
    return this.heading._id;
  }

  /** Starts at 1; the title of the document has 0. */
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

  /** The start of the heading's text, after a page break at its start. */
  get startCursor(): MapperCursor {
    return cursorBefore(firstVisibleNodeFrom(this.heading.firstChild!));
  }

  onClick(): void {
    goToPosition(this.startCursor);
  }
}

export function extractLvlFromStyleName(name: string | undefined): number | undefined {
  if (name?.toLowerCase() === "title") return 0;
  const digits = /\d+$/.exec(name ?? "");
  return digits ? Number(digits[0]) : undefined;
}
