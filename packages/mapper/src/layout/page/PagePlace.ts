import type { SectionNode } from "@zorvy/zizove";
import { type FlowPlace, isSamePlace } from "../flow/FlowPlace.ts";

/** Where a page begins, and all that it takes over from the pages before it. */
export interface PagePlace {
  readonly section: SectionNode;
  readonly flow: FlowPlace | undefined;
  readonly number: number;
  /** Whether it is the first page of its section. */
  readonly isFirst: boolean;
  /** Whether the text goes on here only because the page before was full. */
  readonly isContinued: boolean;
}

export function isSamePage(a: PagePlace | undefined, b: PagePlace | undefined): boolean {
  if (a === b) return true;
  return (
    a !== undefined &&
    b !== undefined &&
    a.section === b.section &&
    a.number === b.number &&
    a.isFirst === b.isFirst &&
    a.isContinued === b.isContinued &&
    isSamePlace(a.flow, b.flow)
  );
}
