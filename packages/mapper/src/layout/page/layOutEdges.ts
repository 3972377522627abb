import type { ModelTreeNode, PageKind } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { lowerFloats, type PlacedFloat, type Surroundings } from "../floats/Float.ts";
import { beginningOf } from "../flow/FlowPlace.ts";
import type { FlowTools } from "../flow/FlowTools.ts";
import type { StoryLayout } from "../PageLayout.ts";
import type { PagePlace } from "./PagePlace.ts";
import { leftMargin, type SectionSetup } from "./SectionSetup.ts";

/** The share of a page that stays for its text, however long the header and the footer are. */
const LEAST_SHARE = 0.1;

/** The header and the footer of a page. */
export interface PageEdges {
  readonly kind: PageKind;
  readonly header: StoryLayout | undefined;
  readonly footer: StoryLayout | undefined;
  /** The page as the floats of its text find it: with those of these two, and its corner where the text begins. */
  readonly surroundings: Surroundings;
  /** Where the room between the two begins and ends. */
  readonly top: number;
  readonly bottom: number;
}

export function layOutEdges(tools: FlowTools, setup: SectionSetup, { number, cause }: PagePlace): PageEdges {
  const isEven = setup.hasEvenPages && number % 2 === 0;
  const kind = cause === "section" && setup.hasTitlePage ? "first" : isEven ? "even" : "default";
  const x = leftMargin(setup, number);
  const width = setup.width - setup.left - setup.right;
  const page = { x: 0, y: 0, width: setup.width, height: setup.height };
  const between = (top: number, bottom: number, floats: readonly PlacedFloat[]): Surroundings => {
    const body = { x, y: top, width, height: bottom - top };
    return { page, body, isEvenPage: number % 2 === 0, x, y: top, floats };
  };
  const margins = between(Math.abs(setup.top), setup.height - Math.abs(setup.bottom), []);
  const floats: PlacedFloat[] = [];
  const layOut = (node: ModelTreeNode | undefined, findY: (height: number) => number): StoryLayout | undefined => {
    if (!node || cause === "blank") return undefined;
    const first = firstBlock(node);
    const fill = (y: number) =>
      tools.fill(first && beginningOf(first), {
        width,
        height: Number.POSITIVE_INFINITY,
        surroundings: { ...margins, y },
        // In older files only the text between header and footer goes around their drawings.
        overrunsDrawings: tools.changes.compatibility.mode < 15,
      });
    let tried = findY(0);
    let filled = fill(tried);
    // Only now is it known where a footer's lines stand among its floats.
    if (filled.floats.length && findY(filled.height) !== tried) {
      tried = findY(filled.height);
      filled = fill(tried);
    }
    const { blocks, height } = filled;
    const y = findY(height);
    for (const float of lowerFloats(filled.floats, y - tried)) floats.push({ ...float, reachesBack: false });
    return { node, x, y, width, height, blocks };
  };
  const header = layOut(setup.headers[kind], () => setup.header);
  const footer = layOut(setup.footers[kind], (height) => setup.height - setup.footer - height);

  const least = setup.height * LEAST_SHARE;
  const top = Math.min(findMargin(setup.top, setup.header, header), setup.height - least);
  const bottom = Math.max(setup.height - findMargin(setup.bottom, setup.footer, footer), top + least);
  return { kind, header, footer, surroundings: between(top, bottom, floats), top, bottom };
}

function findMargin(margin: number, distance: number, story: StoryLayout | undefined): number {
  return story && margin >= 0 ? Math.max(margin, distance + story.height) : Math.abs(margin);
}
