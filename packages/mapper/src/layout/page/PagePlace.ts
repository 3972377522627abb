import type { SectionNode } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { beginningOf, type FlowPlace, isSamePlace } from "../flow/FlowPlace.ts";
import { isSameNotesPlace, type NotesPlace } from "../notes/NotesPlace.ts";

/** Where a page begins, and all that it takes over from the pages before it. */
export interface PagePlace {
  readonly section: SectionNode;
  readonly flow: FlowPlace | undefined;
  readonly number: number;
  /**
   * Why there is a new page: the section begins, a break asks for it, the page before is full, or it stays blank since
   * the section begins on the other side of the sheet.
   */
  readonly cause: "section" | "break" | "full" | "blank";
  readonly notes?: NotesPlace;
}

export function firstPageOf(section: SectionNode, number: number): PagePlace {
  const first = firstBlock(section);
  return { section, flow: first && beginningOf(first), number, cause: "section" };
}

export function isSamePage(a: PagePlace, b: PagePlace): boolean {
  return (
    a.number === b.number &&
    a.section === b.section &&
    a.cause === b.cause &&
    isSamePlace(a.flow, b.flow) &&
    isSameNotesPlace(a.notes, b.notes)
  );
}
