import type { ModelTreeNode, PageKind } from "@zorvy/zizove";
import { firstBlock } from "../document/blocks.ts";
import { moveFloatsDown, type PageSurroundings, type PlacedFloat } from "../floats/Float.ts";
import { startOfBlock } from "../flow/FlowPosition.ts";
import type { FilledFlow, FlowTools } from "../flow/FlowTools.ts";
import type { HeaderFooterLayout } from "../PageLayout.ts";
import type { PageStart } from "./PageStart.ts";
import { leftMarginOfPage, type SectionSetup } from "./SectionSetup.ts";

/** Minimum fraction of the page height for its text, regardless of the height of the header and footer. */
const MIN_TEXT_SHARE = 0.1;

export interface PageHeaderFooter {
  readonly kind: PageKind;
  readonly header: HeaderFooterLayout | undefined;
  readonly footer: HeaderFooterLayout | undefined;
  /**
   * The surroundings for the floats of the text: the page with the floats of its header and footer. `x` and `y` are the
   * position where the text starts.
   */
  readonly surroundings: PageSurroundings;
  /** The top and bottom of the text region. */
  readonly top: number;
  readonly bottom: number;
}

export function layOutHeaderFooter(
  tools: FlowTools,
  setup: SectionSetup,
  { number, cause }: PageStart,
): PageHeaderFooter {
  const isEven = setup.hasEvenPages && number % 2 === 0;
  const kind = cause === "section" && setup.hasTitlePage ? "first" : isEven ? "even" : "default";
  const x = leftMarginOfPage(setup, number);
  const width = setup.width - setup.left - setup.right;
  const page = { x: 0, y: 0, width: setup.width, height: setup.height };
  const between = (top: number, bottom: number, floats: readonly PlacedFloat[]): PageSurroundings => {
    const body = { x, y: top, width, height: bottom - top };
    return { page, body, isEvenPage: number % 2 === 0, x, y: top, floats };
  };
  const fill = (node: ModelTreeNode | undefined, y: number, around: PageSurroundings): FilledFlow | undefined => {
    if (!node || cause === "blank") return undefined;
    const first = firstBlock(node);
    return tools.fill(first && startOfBlock(first), {
      width,
      height: Number.POSITIVE_INFINITY,
      surroundings: { ...around, y },
      // In older files, drawings in headers and footers only affect the text of the page.
      overrunsDrawings: tools.changes.compatibility.mode < 15,
    });
  };
  const findFooterY = (height: number) => setup.height - setup.footer - height;
  const findRoom = (header: FilledFlow | undefined, footer: FilledFlow | undefined): [top: number, bottom: number] => {
    const least = setup.height * MIN_TEXT_SHARE;
    const top = Math.min(findMargin(setup.top, setup.header, header), setup.height - least);
    return [top, Math.max(setup.height - findMargin(setup.bottom, setup.footer, footer), top + least)];
  };

  const [headerNode, footerNode] = [setup.headers[kind], setup.footers[kind]];
  const margins = between(...findRoom(undefined, undefined), []);
  let filledHeader = fill(headerNode, setup.header, margins);
  let filledFooter = fill(footerNode, findFooterY(0), margins);
  // The text region and the position of the footer depend on the heights of both. The floats of the header and footer
  // are relative to that region, so they must be laid out again.
  const around = between(...findRoom(filledHeader, filledFooter), []);
  const footerY = findFooterY(filledFooter?.height ?? 0);
  if (filledHeader?.floats.length) filledHeader = fill(headerNode, setup.header, around);
  if (filledFooter?.floats.length) filledFooter = fill(footerNode, footerY, around);

  const storyOf = (
    node: ModelTreeNode | undefined,
    filled: FilledFlow | undefined,
    y: number,
  ): HeaderFooterLayout | undefined =>
    node && filled && { node, x, y, width, height: filled.height, blocks: filled.blocks };
  const header = storyOf(headerNode, filledHeader, setup.header);
  const footer = storyOf(footerNode, filledFooter, findFooterY(filledFooter?.height ?? 0));
  const floats = [
    ...(filledHeader?.floats ?? []),
    ...moveFloatsDown(filledFooter?.floats ?? [], (footer?.y ?? footerY) - footerY),
  ].map((float) => ({ ...float, reachesBack: false }));
  const [top, bottom] = findRoom(filledHeader, filledFooter);
  return { kind, header, footer, surroundings: between(top, bottom, floats), top, bottom };
}

function findMargin(margin: number, distance: number, story: FilledFlow | undefined): number {
  return story && margin >= 0 ? Math.max(margin, distance + story.height) : Math.abs(margin);
}
