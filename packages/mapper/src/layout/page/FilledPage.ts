import type { ModelTreeNode, SectionNode } from "@zorvy/zizove";
import type { Changes } from "../Changes.ts";
import { type Block, nextBlock } from "../flow/blocks.ts";
import type { PageLayout } from "../PageLayout.ts";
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
  readonly sections: readonly ReadSection[];
  /** The header and the footer. */
  readonly stories: readonly ModelTreeNode[];
  /** Where the room between these two begins and ends. */
  readonly top: number;
  readonly bottom: number;
}

/** The part of a section that was read to fill a page. */
export interface ReadSection {
  readonly section: SectionNode;
  readonly setup: SectionSetup;
  /** In their order. Nothing at the end stands for the end of the section. */
  readonly blocks: readonly (Block | undefined)[];
}

/** Whether nothing has changed of what a page was made from. */
export function isCurrent({ sections, stories, seen }: FilledPage, changes: Changes, setups: SectionSetups): boolean {
  for (const { section, setup, blocks } of sections) {
    if (!section.hasRoot || setups.get(section) !== setup) return false;
    let block = blocks[0];
    for (const expected of blocks) {
      if (block !== expected || (block && changes.changedAt(block) > seen)) return false;
      block = block && nextBlock(block);
    }
  }
  return stories.every((story) => changes.changedAt(story) <= seen);
}
