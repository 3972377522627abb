import type { ModelTreeNode, SectionNode } from "@zorvy/zizove";
import { type Block, firstBlock, nextBlock, nextSection } from "../document/blocks.ts";
import type { FlowTools } from "../flow/FlowTools.ts";
import type { PageLayout } from "../PageLayout.ts";
import type { ShownPage } from "../paragraph/ShownPage.ts";
import type { ReadTables } from "../table/TableStore.ts";
import type { PagePlace } from "./PagePlace.ts";
import type { SectionSetup } from "./SectionSetup.ts";
import type { SectionSetups } from "./SectionSetups.ts";

/** A page with all that it was made from, by which one sees whether it still holds. */
export interface FilledPage {
  readonly page: PageLayout;
  readonly start: PagePlace;
  /** Where the next page begins. */
  readonly next: PagePlace | undefined;
  /** The moment up to which changes are seen in it. */
  readonly seen: number;
  /** In their order, with the one that begins on the next page. */
  readonly sections: readonly ReadSection[];
  /** The texts on the page that don't stand in its sections, such as the header. */
  readonly stories: readonly ModelTreeNode[];
  readonly tables: ReadTables;
  readonly shown: ShownPage;
}

/** The part of a section that was read to fill a page. */
export interface ReadSection {
  readonly section: SectionNode;
  readonly setup: SectionSetup;
  readonly blocks: readonly Block[];
  /** The block that followed them, and wasn't read. */
  readonly behind: Block | undefined;
}

/** Notes the blocks of a section from the first to the last one that was read, if any was. */
export function readSection(
  section: SectionNode,
  setup: SectionSetup,
  first: Block | undefined,
  last: Block | undefined,
): ReadSection {
  const blocks: Block[] = [];
  let behind = first;
  for (; behind && last && blocks.at(-1) !== last; behind = nextBlock(behind)) blocks.push(behind);
  return { section, setup, blocks, behind };
}

/** Whether nothing has changed of what a page was made from, given that it begins where it did. */
export function isCurrent(filled: FilledPage, { changes, tables }: FlowTools, setups: SectionSetups): boolean {
  const { sections, stories, seen, start, next } = filled;
  for (const [index, { section, setup, blocks, behind }] of sections.entries()) {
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
