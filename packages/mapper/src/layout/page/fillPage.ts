import { nextPageNumber, type SectionNode } from "@zorvy/zizove";
import { type Anchored, moveAnchored } from "../floats/Anchored.ts";
import type { Obstacle } from "../floats/Obstacles.ts";
import { type PlacedFloat, placeFloat } from "../floats/placeFloat.ts";
import { firstBlock, nextSection } from "../flow/blocks.ts";
import type { FilledFlow, FlowTools } from "../flow/FlowTools.ts";
import type { ColumnLayout, PageLayout } from "../PageLayout.ts";
import type { ShownPage } from "../paragraph/ShownPage.ts";
import { type FilledPage, type ReadSection, readSection } from "./FilledPage.ts";
import { fillColumns } from "./fillColumns.ts";
import { layOutEdges, type PageEdges } from "./layOutEdges.ts";
import { firstPageOf, type PagePlace } from "./PagePlace.ts";
import { leftMargin, type SectionSetup } from "./SectionSetup.ts";
import type { SectionSetups } from "./SectionSetups.ts";

/** So often a page is filled anew because a picture has moved with the text that goes around it. */
const MOST_ATTEMPTS = 4;

/** The share of a page's free height that stands above its text. */
const shareAbove: Record<string, number | undefined> = { center: 0.5, bottom: 1 };

/** Fills the page that begins at a place. `count` is the number of all pages, as far as it is known. */
export function fillPage(
  tools: FlowTools,
  setups: SectionSetups,
  place: PagePlace,
  count: number | undefined,
): FilledPage {
  const shown: ShownPage = { number: place.number, section: place.section, count, showsCount: false };
  tools.paragraphs.page = shown;
  return { ...new PageFiller(tools, setups, place).fill(), start: place, seen: tools.changes.now, shown };
}

class PageFiller {
  readonly #setup: SectionSetup;
  readonly #edges: PageEdges;
  #columns: ColumnLayout[] = [];
  #sections: ReadSection[] = [];
  #anchored: Anchored[] = [];
  #obstacles: readonly Obstacle[] = [];

  constructor(
    private readonly tools: FlowTools,
    private readonly setups: SectionSetups,
    private readonly place: PagePlace,
  ) {
    this.#setup = setups.get(place.section);
    this.#edges = layOutEdges(tools, this.#setup, place);
  }

  fill(): Pick<FilledPage, "page" | "next" | "sections" | "stories"> {
    const { section, number } = this.place;
    const { width, height } = this.#setup;
    const { header, footer, top, bottom } = this.#edges;
    // Text only makes way for the pictures that stand in it.
    const edgeFloats = this.#placeFloats(this.#edges.anchored);
    let next: PagePlace | undefined;
    let floats: readonly PlacedFloat[];
    for (let attempt = 0; ; attempt++) {
      this.#columns = [];
      this.#sections = [];
      this.#anchored = [];
      next = this.#fillBody();
      floats = this.#placeFloats(this.#anchored);
      const obstacles = floats.flatMap(({ obstacle }) => obstacle ?? []);
      if (attempt === MOST_ATTEMPTS || haveSamePlaces(obstacles, this.#obstacles)) break;
      this.#obstacles = obstacles;
    }
    if (!this.#obstacles.length && this.#alignVertically()) floats = this.#placeFloats(this.#anchored);
    const { left, right } = this.#setup;
    const page: PageLayout = {
      width,
      height,
      section,
      number,
      isFirstOfSection: this.place.cause === "section",
      body: { x: leftMargin(this.#setup, number), y: top, width: width - left - right, height: bottom - top },
      columns: this.#columns,
      header,
      footer,
      notes: undefined,
      floats: [...edgeFloats, ...floats].sort((a, b) => a.depth - b.depth).map(({ layout }) => layout),
    };
    const stories = [header, footer].flatMap((story) => story?.node ?? []);
    return { page, next, sections: this.#sections, stories };
  }

  #placeFloats(anchored: readonly Anchored[]): PlacedFloat[] {
    if (!anchored.length) return [];
    const { width, height } = this.#setup;
    const left = leftMargin(this.#setup, this.place.number);
    const right = this.#setup.left + this.#setup.right - left;
    const frame = { width, height, left, right, top: this.#edges.top, bottom: height - this.#edges.bottom };
    return anchored.flatMap((anchored) => placeFloat(anchored, frame) ?? []);
  }

  /** Fills the columns of one section after the other, as long as they follow on the same page. */
  #fillBody(): PagePlace | undefined {
    let { place } = this;
    if (place.cause === "blank") return this.#leaveFor(place.section, place.number);
    for (let y = this.#edges.top; ; ) {
      const { section, number } = place;
      const following = nextSection(section);
      const goesOn = following !== undefined && continuesOn(this.setups.get(following), this.#setup);
      const filled = this.#addColumns(place, y, goesOn);
      const { rest, endedBy } = filled.at(-1)!;
      if (rest) {
        const hasBegun = filled.some(({ blocks }) => blocks.length);
        if (!hasBegun) return firstPageOf(section, nextPageNumber(this.place.number, section.pgNumType));
        return { section, flow: rest, number: number + 1, cause: endedBy ? "break" : "full" };
      }
      if (!following) return undefined;
      if (!goesOn || endedBy === "page") return this.#leaveFor(following, number);
      y += Math.max(...filled.map(({ height }) => height));
      // A section that counts anew does so from this page on, though only the next one shows it.
      place = firstPageOf(following, following.pgNumType?.start ?? number);
    }
  }

  /** The page behind the one with a number, where a section begins on a page of its own. */
  #leaveFor(section: SectionNode, number: number): PagePlace {
    const setup = this.setups.get(section);
    this.#sections.push(readSection(section, setup, firstBlock(section), undefined));
    const isWrongSide = setup.type === (number % 2 === 0 ? "evenPage" : "oddPage");
    if (isWrongSide) return { ...firstPageOf(section, number + 1), cause: "blank" };
    return firstPageOf(section, nextPageNumber(number, setup.numbering));
  }

  #addColumns(place: PagePlace, y: number, isBalanced: boolean): FilledFlow[] {
    const { section, flow, cause } = place;
    const setup = this.setups.get(section);
    const { columns, hasSeparators } = setup;
    const left = leftMargin(setup, this.place.number);
    const filled = fillColumns(this.tools, flow, {
      columns,
      x: left,
      y,
      height: this.#edges.bottom - y,
      isContinued: cause === "full",
      followsText: place !== this.place,
      isBalanced,
      obstacles: this.#obstacles,
    });
    this.#sections.push(readSection(section, setup, flow?.block, filled.at(-1)!.lastRead));
    for (const [index, { blocks, height, anchored, rest }] of filled.entries()) {
      if (!blocks.length && rest) continue;
      const x = left + columns[index]!.x;
      for (const float of anchored) this.#anchored.push(moveAnchored(float, x, y));
      this.#columns.push({
        section,
        x,
        y,
        width: columns[index]!.width,
        height,
        blocks,
        hasSeparator: hasSeparators && index < filled.length - 1,
        sectionBreak: rest ? undefined : nextSection(section)?.getType(),
      });
    }
    return filled;
  }

  /** Lowers the text of a page that it doesn't fill, where the section asks for that. Answers whether it did. */
  #alignVertically(): boolean {
    const share = shareAbove[this.#setup.verticalAlignment];
    if (!share) return false;
    const free = this.#edges.bottom - Math.max(...this.#columns.map(({ y, height }) => y + height));
    const shift = Math.max(0, free) * share;
    this.#columns = this.#columns.map((column) => ({ ...column, y: column.y + shift }));
    this.#anchored = this.#anchored.map((anchored) => moveAnchored(anchored, 0, shift));
    return true;
  }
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

/** Whether a section begins on the page on which the one before it ends. */
function continuesOn({ type, width, height }: SectionSetup, page: SectionSetup): boolean {
  return type === "continuous" && width === page.width && height === page.height;
}
