import { type ModelTreeNode, nextPageNumber, SectionIdentity, type SectionNode } from "@zorvy/zizove";
import { type Anchored, moveAnchored } from "../floats/Anchored.ts";
import { type Obstacle, Obstacles } from "../floats/Obstacles.ts";
import { type PlacedFloat, placeFloat } from "../floats/placeFloat.ts";
import { type Block, firstBlock, nextBlock } from "../flow/blocks.ts";
import { beginningOf, type FlowPlace } from "../flow/FlowPlace.ts";
import type { FilledFlow, FlowTools } from "../flow/FlowTools.ts";
import type { ColumnLayout, FlowLayout, PageLayout } from "../PageLayout.ts";
import type { FilledPage, ReadSection } from "./FilledPage.ts";
import type { PagePlace } from "./PagePlace.ts";
import type { SectionSetup } from "./SectionSetup.ts";
import type { SectionSetups } from "./SectionSetups.ts";

/** A section on a page needs room for a line at least. */
const LEAST_HEIGHT = 10;

/** So often a page is filled anew because a picture has moved with the text that goes around it. */
const MOST_ATTEMPTS = 4;

/** Fills the page that begins at a place. */
export function fillPage(tools: FlowTools, setups: SectionSetups, place: PagePlace): FilledPage {
  return new PageFiller(tools, setups, place).fill();
}

/** The same page at another place among the pages: only the header and the footer may have to tell it. */
export function renumberPage(
  tools: FlowTools,
  setups: SectionSetups,
  filled: FilledPage,
  start: PagePlace,
): FilledPage | undefined {
  return new PageFiller(tools, setups, start).renumber(filled);
}

class PageFiller {
  readonly #setup: SectionSetup;
  #columns: ColumnLayout[] = [];
  #sections: ReadSection[] = [];
  #anchored: Anchored[] = [];
  #obstacles: readonly Obstacle[] = [];
  readonly #stories: ModelTreeNode[] = [];

  constructor(
    private readonly tools: FlowTools,
    private readonly setups: SectionSetups,
    private readonly place: PagePlace,
  ) {
    this.#setup = setups.get(place.section);
    tools.paragraphs.page = place;
  }

  fill(): FilledPage {
    const { place, tools } = this;
    const { width, height } = this.#setup;
    const { header, footer, top, bottom } = this.#layOutEdges();
    // Text only makes way for the pictures that stand in it.
    const edgeFloats = this.#placeFloats(top, bottom);
    let next: PagePlace | undefined;
    let floats: readonly PlacedFloat[];
    for (let attempt = 0; ; attempt++) {
      this.#columns = [];
      this.#sections = [];
      this.#anchored = [];
      next = this.#fillBody(top, bottom);
      floats = this.#placeFloats(top, bottom);
      const obstacles = floats.flatMap(({ obstacle }) => obstacle ?? []);
      if (attempt === MOST_ATTEMPTS || haveSamePlaces(obstacles, this.#obstacles)) break;
      this.#obstacles = obstacles;
    }
    const page: PageLayout = {
      width,
      height,
      section: place.section,
      number: place.number,
      isFirstOfSection: place.isFirst,
      columns: this.#columns,
      header,
      footer,
      notes: undefined,
      floats: [...edgeFloats, ...floats].sort((a, b) => a.depth - b.depth).map(({ layout }) => layout),
    };
    const { now: seen } = tools.changes;
    return { page, start: place, next, seen, sections: this.#sections, stories: this.#stories, top, bottom };
  }

  #placeFloats(top: number, bottom: number): PlacedFloat[] {
    if (!this.#anchored.length) return [];
    const { width, height, left, right } = this.#setup;
    const frame = { width, height, left, right, top, bottom: height - bottom };
    return this.#anchored.flatMap((anchored) => placeFloat(anchored, frame) ?? []);
  }

  /** Nothing when the text has another room with the new number. */
  renumber(filled: FilledPage): FilledPage | undefined {
    const { place } = this;
    const { page, next } = filled;
    const { header, footer, top, bottom } = this.#layOutEdges();
    if (top !== filled.top || bottom !== filled.bottom) return undefined;
    return {
      ...filled,
      page: { ...page, number: place.number, header, footer },
      start: place,
      next: next && { ...next, number: this.#numberAfter(next.section, next.isFirst) },
      stories: this.#stories,
    };
  }

  /** The header and the footer, and the room that they leave between them. */
  #layOutEdges(): { header?: FlowLayout; footer?: FlowLayout; top: number; bottom: number } {
    const setup = this.#setup;
    const { height } = setup;
    const header = this.#layOutStory("header");
    const footer = this.#layOutStory("footer");
    // A negative margin holds whatever the height of the header.
    const top = header && setup.top >= 0 ? Math.max(setup.top, setup.header + header.height) : Math.abs(setup.top);
    const bottom =
      footer && setup.bottom >= 0 ? Math.max(setup.bottom, setup.footer + footer.height) : Math.abs(setup.bottom);
    return { header, footer, top, bottom: height - bottom };
  }

  #layOutStory(kind: "header" | "footer"): FlowLayout | undefined {
    const { section, isFirst, number } = this.place;
    const { titlePage, width, left, right } = this.#setup;
    const page = isFirst && titlePage ? "first" : this.#hasEvenPages && number % 2 === 0 ? "even" : "default";
    const story = section.getEffectiveHeaderFooterOwner(kind, page)?.[kind].getByType(page);
    const first = story && firstBlock(story);
    if (!first) return undefined;
    this.#stories.push(story);
    const room = { width: width - left - right, height: Number.POSITIVE_INFINITY };
    const { blocks, height, anchored } = this.tools.fill(beginningOf(first), room);
    const y = kind === "header" ? this.#setup.header : this.#setup.height - this.#setup.footer - height;
    for (const float of anchored) this.#anchored.push(moveAnchored(float, left, y));
    return { x: left, y, width: room.width, height, blocks };
  }

  get #hasEvenPages(): boolean {
    return this.place.section.root.settings?.evenAndOddHeaders === true;
  }

  /** Fills the columns of one section after the other, as long as they follow on the same page. */
  #fillBody(top: number, bottom: number): PagePlace | undefined {
    let { section, flow, isContinued } = this.place;
    for (let y = top; ; ) {
      const setup = this.setups.get(section);
      const following = nextSection(section);
      const followingSetup = following && this.setups.get(following);
      const goesOn = followingSetup?.type === "continuous" && hasSamePaper(followingSetup, this.#setup);
      const filled = this.#fillColumns(section, setup, flow, y, bottom, isContinued, goesOn);
      if (filled.rest) return this.#nextPage(section, filled.rest, false, !filled.isPageEnded);
      if (!following) return undefined;
      const first = firstBlock(following);
      const place = first && beginningOf(first);
      if (!goesOn || filled.isPageEnded || bottom - filled.bottom < LEAST_HEIGHT) {
        return this.#nextPage(following, place, true, false);
      }
      y = filled.bottom;
      section = following;
      flow = place;
      isContinued = false;
    }
  }

  #nextPage(section: SectionNode, flow: FlowPlace | undefined, isFirst: boolean, isContinued: boolean): PagePlace {
    return { section, flow, number: this.#numberAfter(section, isFirst), isFirst, isContinued };
  }

  #numberAfter(section: SectionNode, isFirst: boolean): number {
    const { type } = this.setups.get(section);
    const number = nextPageNumber(this.place.number, isFirst ? section.pgNumType : undefined);
    const isMissed = isFirst && ((type === "evenPage" && number % 2 !== 0) || (type === "oddPage" && number % 2 === 0));
    return isMissed ? number + 1 : number;
  }

  #fillColumns(
    section: SectionNode,
    setup: SectionSetup,
    from: FlowPlace | undefined,
    y: number,
    bottom: number,
    isContinued: boolean,
    isBalanced: boolean,
  ): { rest: FlowPlace | undefined; isPageEnded: boolean; bottom: number } {
    const { columns, left, hasSeparators } = setup;
    const fillAll = (height: number): FilledFlow[] => {
      const filled: FilledFlow[] = [];
      let rest = from;
      for (const { x, width } of columns) {
        const obstacles = this.#obstacles.length ? new Obstacles(this.#obstacles, left + x, y) : undefined;
        const column = this.tools.fill(rest, { width, height, isColumn: true, isContinued, obstacles });
        filled.push(column);
        rest = column.rest;
        if (!rest || column.endedBy === "page") break;
      }
      return filled;
    };
    let filled = fillAll(bottom - y);
    const isWhole = ({ rest, endedBy }: FilledFlow) => !rest && !endedBy;
    if (isBalanced && columns.length > 1 && isWhole(filled.at(-1)!)) {
      let total = 0;
      for (const { height } of filled) total += height;
      let low = total / columns.length;
      let high = Math.max(...filled.map(({ height }) => height));
      while (high - low > 1) {
        const middle = (low + high) / 2;
        const candidate = fillAll(middle);
        if (isWhole(candidate.at(-1)!) && candidate.every(({ height }) => height <= middle + 1)) {
          high = middle;
          filled = candidate;
        } else low = middle;
      }
    }
    this.#sections.push({ section, setup, blocks: blocksBetween(from?.block, filled) });
    let lowest = y;
    for (const [index, { blocks, height, anchored }] of filled.entries()) {
      const { x, width } = columns[index]!;
      for (const float of anchored) this.#anchored.push(moveAnchored(float, left + x, y));
      const hasSeparator = hasSeparators && index < columns.length - 1;
      this.#columns.push({ section, x: left + x, y, width, height, blocks, hasSeparator });
      lowest = Math.max(lowest, y + height);
    }
    const last = filled.at(-1)!;
    return { rest: last.rest, isPageEnded: last.endedBy === "page", bottom: lowest };
  }
}

/** The blocks from the first one to the last that any column has read, and nothing behind them where the section ends. */
function blocksBetween(first: Block | undefined, columns: readonly FilledFlow[]): (Block | undefined)[] {
  const last = columns.at(-1)!.lastRead;
  const blocks: (Block | undefined)[] = [first];
  for (let block = first; block && block !== last; ) blocks.push((block = nextBlock(block)));
  if (last && !nextBlock(last)) blocks.push(undefined);
  return blocks;
}

function haveSamePlaces(a: readonly Obstacle[], b: readonly Obstacle[]): boolean {
  const isNear = (one: number, other: number) => one === other || Math.abs(one - other) < 0.5;
  return (
    a.length === b.length &&
    a.every((obstacle, index) => {
      const other = b[index]!;
      return (
        isNear(obstacle.left, other.left) &&
        isNear(obstacle.right, other.right) &&
        isNear(obstacle.top, other.top) &&
        isNear(obstacle.bottom, other.bottom)
      );
    })
  );
}

function nextSection(section: SectionNode): SectionNode | undefined {
  const next = section.effectiveNextSibling;
  return SectionIdentity.is(next) ? next : undefined;
}

function hasSamePaper(a: SectionSetup, b: SectionSetup): boolean {
  return a.width === b.width && a.height === b.height;
}
