import type { SectionNode } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { beginningOf, type FlowPlace, isSamePlace } from "../flow/FlowPlace.ts";
import { isSameNotesPlace, type NotesPlace } from "../notes/NotesPlace.ts";

/** The position where a page starts, with everything that continues from previous pages. */
export interface PagePlace {
  readonly section: SectionNode;
  readonly flow: FlowPlace | undefined;
  readonly number: number;
  /**
   * Why there is a new page: a section starts, there is a page break, or the previous page is full. "blank" is for an
   * empty page before a section that must start on an odd or even page.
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
