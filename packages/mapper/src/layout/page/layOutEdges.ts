import type { ModelTreeNode } from "@zorvy/zizove";
import { type Anchored, moveAnchored } from "../floats/Anchored.ts";
import { firstBlock } from "../flow/blocks.ts";
import { beginningOf } from "../flow/FlowPlace.ts";
import type { FlowTools } from "../flow/FlowTools.ts";
import type { StoryLayout } from "../PageLayout.ts";
import type { PagePlace } from "./PagePlace.ts";
import { leftMargin, type SectionSetup } from "./SectionSetup.ts";

/** The share of a page that stays for its text, however long the header and the footer are. */
const LEAST_SHARE = 0.1;

/** The header and the footer of a page. */
export interface PageEdges {
  readonly header: StoryLayout | undefined;
  readonly footer: StoryLayout | undefined;
  /** Their floating pictures, seen from the page. */
  readonly anchored: readonly Anchored[];
  /** Where the room between the two begins and ends. */
  readonly top: number;
  readonly bottom: number;
}

export function layOutEdges(tools: FlowTools, setup: SectionSetup, { number, cause }: PagePlace): PageEdges {
  const isEven = setup.hasEvenPages && number % 2 === 0;
  const kind = cause === "section" && setup.hasTitlePage ? "first" : isEven ? "even" : "default";
  const x = leftMargin(setup, number);
  const width = setup.width - setup.left - setup.right;
  const anchored: Anchored[] = [];
  const layOut = (node: ModelTreeNode | undefined, findY: (height: number) => number): StoryLayout | undefined => {
    if (!node || cause === "blank") return undefined;
    const first = firstBlock(node);
    const filled = tools.fill(first && beginningOf(first), { width, height: Number.POSITIVE_INFINITY });
    const { blocks, height } = filled;
    const y = findY(height);
    for (const float of filled.anchored) anchored.push(moveAnchored(float, x, y));
    return { node, x, y, width, height, blocks };
  };
  const header = layOut(setup.headers[kind], () => setup.header);
  const footer = layOut(setup.footers[kind], (height) => setup.height - setup.footer - height);

  const least = setup.height * LEAST_SHARE;
  const top = Math.min(findMargin(setup.top, setup.header, header), setup.height - least);
  const bottom = Math.max(setup.height - findMargin(setup.bottom, setup.footer, footer), top + least);
  return { header, footer, anchored, top, bottom };
}

function findMargin(margin: number, distance: number, story: StoryLayout | undefined): number {
  return story && margin >= 0 ? Math.max(margin, distance + story.height) : Math.abs(margin);
}
