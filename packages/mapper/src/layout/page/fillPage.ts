import { SectionIdentity, type SectionNode } from "@zorvy/zizove";
import { firstBlock } from "../flow/blocks.ts";
import { beginningOf, type FlowPlace } from "../flow/FlowPlace.ts";
import type { FilledFlow, FlowTools } from "../flow/FlowTools.ts";
import type { ColumnLayout, FlowLayout, PageLayout } from "../PageLayout.ts";
import type { PagePlace } from "./PagePlace.ts";
import { readSectionSetup, type SectionSetup } from "./SectionSetup.ts";

export interface FilledPage {
  readonly page: PageLayout;
  /** Where the next page begins. */
  readonly next: PagePlace | undefined;
}

/** A section on a page needs room for a line at least. */
const LEAST_HEIGHT = 10;

/** Fills the page that begins at a place. */
export function fillPage(tools: FlowTools, place: PagePlace): FilledPage {
  return new PageFiller(tools, place).fill();
}

class PageFiller {
  readonly #setup: SectionSetup;
  readonly #columns: ColumnLayout[] = [];

  constructor(
    private readonly tools: FlowTools,
    private readonly place: PagePlace,
  ) {
    this.#setup = readSectionSetup(place.section);
  }

  fill(): FilledPage {
    const { place } = this;
    const { width, height, top, bottom, header, footer } = this.#setup;
    const headerFlow = this.#layOutStory("header");
    const footerFlow = this.#layOutStory("footer");
    const bodyTop = headerFlow ? Math.max(top, header + headerFlow.height) : Math.abs(top);
    const bodyBottom = height - (footerFlow ? Math.max(bottom, footer + footerFlow.height) : Math.abs(bottom));
    const next = this.#fillBody(bodyTop, bodyBottom);
    return {
      page: {
        width,
        height,
        section: place.section,
        number: place.number,
        columns: this.#columns,
        header: headerFlow && { ...headerFlow, y: header },
        footer: footerFlow && { ...footerFlow, y: height - footer - footerFlow.height },
        notes: undefined,
        floats: [],
      },
      next,
    };
  }

  #layOutStory(kind: "header" | "footer"): FlowLayout | undefined {
    const { section, isFirst, number } = this.place;
    const { titlePage, width, left, right } = this.#setup;
    const page = isFirst && titlePage ? "first" : this.#hasEvenPages && number % 2 === 0 ? "even" : "default";
    const story = section.getEffectiveHeaderFooterOwner(kind, page)?.[kind].getByType(page);
    const first = story && firstBlock(story);
    if (!first) return undefined;
    const room = { width: width - left - right, height: Number.POSITIVE_INFINITY };
    const { blocks, height } = this.tools.fill(beginningOf(first), room);
    return { x: left, y: 0, width: room.width, height, blocks };
  }

  get #hasEvenPages(): boolean {
    return this.place.section.root.settings?.evenAndOddHeaders === true;
  }

  /** Fills the columns of one section after the other, as long as they follow on the same page. */
  #fillBody(top: number, bottom: number): PagePlace | undefined {
    let { section, flow, isContinued } = this.place;
    for (let y = top; ; ) {
      const setup = section === this.place.section ? this.#setup : readSectionSetup(section);
      const following = nextSection(section);
      const followingSetup = following && readSectionSetup(following);
      const goesOn = followingSetup?.type === "continuous" && hasSamePaper(followingSetup, this.#setup);
      const filled = this.#fillColumns(section, setup, flow, y, bottom, isContinued, goesOn);
      if (filled.rest || filled.isPageEnded) {
        if (!filled.rest && !following) return undefined;
        if (filled.rest) {
          return this.#nextPage(section, filled.rest, setup, false, !filled.isPageEnded);
        }
      }
      if (!following || !followingSetup) return undefined;
      const first = firstBlock(following);
      const place = first && beginningOf(first);
      if (!goesOn || filled.isPageEnded || bottom - filled.bottom < LEAST_HEIGHT) {
        return this.#nextPage(following, place, followingSetup, true, false);
      }
      y = filled.bottom;
      section = following;
      flow = place;
      isContinued = false;
    }
  }

  #nextPage(
    section: SectionNode,
    flow: FlowPlace | undefined,
    { firstNumber, type }: SectionSetup,
    isFirst: boolean,
    isContinued: boolean,
  ): PagePlace {
    let number = (isFirst ? firstNumber : undefined) ?? this.place.number + 1;
    if (isFirst && ((type === "evenPage" && number % 2) || (type === "oddPage" && number % 2 === 0))) number++;
    return { section, flow, number, isFirst, isContinued };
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
      for (const { width } of columns) {
        const column = this.tools.fill(rest, { width, height, isColumn: true, isContinued });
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
    let lowest = y;
    for (const [index, { blocks, height }] of filled.entries()) {
      const { x, width } = columns[index]!;
      const hasSeparator = hasSeparators && index < columns.length - 1;
      this.#columns.push({ section, x: left + x, y, width, height, blocks, hasSeparator });
      lowest = Math.max(lowest, y + height);
    }
    const last = filled.at(-1)!;
    return { rest: last.rest, isPageEnded: last.endedBy === "page", bottom: lowest };
  }
}

function nextSection(section: SectionNode): SectionNode | undefined {
  const next = section.effectiveNextSibling;
  return SectionIdentity.is(next) ? next : undefined;
}

function hasSamePaper(a: SectionSetup, b: SectionSetup): boolean {
  return a.width === b.width && a.height === b.height;
}
