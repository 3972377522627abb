import type { SectionNode } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { type FlowPosition, isSameFlowPosition, startOfBlock } from "../flow/FlowPosition.ts";
import { isSameNotesPosition, type NotesPosition } from "../notes/NotesPosition.ts";

/** The position where a page starts, with everything that continues from previous pages. */
export interface PageStart {
  readonly section: SectionNode;
  readonly flow: FlowPosition | undefined;
  readonly number: number;
  /**
   * Why there is a new page: a section starts, there is a page break, or the previous page is full. "blank" is for an
   * empty page before a section that must start on an odd or even page.
   */
  readonly cause: "section" | "break" | "full" | "blank";
  readonly notes?: NotesPosition;
}

export function pageStartOfSection(section: SectionNode, number: number): PageStart {
  const first = firstBlock(section);
  return { section, flow: first && startOfBlock(first), number, cause: "section" };
}

export function isSamePageStart(a: PageStart, b: PageStart): boolean {
  return (
    a.number === b.number &&
    a.section === b.section &&
    a.cause === b.cause &&
    isSameFlowPosition(a.flow, b.flow) &&
    isSameNotesPosition(a.notes, b.notes)
  );
}
