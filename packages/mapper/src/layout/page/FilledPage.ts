import type { ModelTreeNode, SectionNode } from "@zorvy/zizove";
import { type Block, firstBlock, nextBlock, nextSection } from "../document/blocks.ts";
import type { FlowTools } from "../flow/FlowTools.ts";
import type { PageLayout } from "../PageLayout.ts";
import type { PageFieldContext } from "../paragraph/PageFieldContext.ts";
import type { TablesOnPage } from "../table/TableCache.ts";
import type { PageStart } from "./PageStart.ts";
import type { SectionSetup } from "./SectionSetup.ts";
import type { SectionSetups } from "./SectionSetups.ts";

/** A page with everything it was created from, which determines whether it is still valid. */
export interface FilledPage {
  readonly page: PageLayout;
  readonly start: PageStart;
  /** The position where the next page starts. */
  readonly next: PageStart | undefined;
  /** The timestamp of the last change that the page includes. */
  readonly seen: number;
  /** The sections on the page in text order, including the one that starts on the next page. */
  readonly sections: readonly SectionPart[];
  /** The roots of text on the page outside its sections, such as the header. */
  readonly stories: readonly ModelTreeNode[];
  readonly tables: TablesOnPage;
  readonly fieldContext: PageFieldContext;
}

/** The part of a section that was read to fill a page. */
export interface SectionPart {
  readonly section: SectionNode;
  readonly setup: SectionSetup;
  readonly blocks: readonly Block[];
  /** The next block, which wasn't read. */
  readonly blockAfter: Block | undefined;
}

/**
 * Returns the blocks of a section from the first to the last one that was read. There are none if `last` is
 * `undefined`.
 */
export function readSectionPart(
  section: SectionNode,
  setup: SectionSetup,
  first: Block | undefined,
  last: Block | undefined,
): SectionPart {
  const blocks: Block[] = [];
  let behind = first;
  for (; behind && last && blocks.at(-1) !== last; behind = nextBlock(behind)) blocks.push(behind);
  return { section, setup, blocks, blockAfter: behind };
}

/**
 * Whether a page is still valid, assuming that it starts at the same position. This is the case if nothing that it was
 * created from has changed.
 */
export function isPageValid(filled: FilledPage, { changes, tables }: FlowTools, setups: SectionSetups): boolean {
  const { sections, stories, seen, start, next } = filled;
  for (const [index, { section, setup, blocks, blockAfter: behind }] of sections.entries()) {
    if (index && nextSection(sections[index - 1]!.section) !== section) return false;
    if (setups.get(section) !== setup) return false;
    let block = index ? firstBlock(section) : start.flow?.block;
    for (const expected of blocks) {
      if (block !== expected) return false;
      if (changes.changedAt(block) > seen && !tables.areRowsCurrent(filled.tables.get(block), seen)) return false;
      block = nextBlock(block);
    }
    if (block !== behind) return false;
  }
  if (!next?.flow && nextSection(sections.at(-1)!.section)) return false;
  return stories.every((story) => changes.changedAt(story) <= seen);
}
