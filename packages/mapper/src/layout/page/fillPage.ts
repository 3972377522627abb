/*
 * Lays out one page: the header and footer, the text of one or more sections in columns, then the
 * notes, and finds where the next page starts. `fillPage` puts the page state on the shared tools,
 * then has a `PageFiller` do the work. The height left for the text depends on the notes, and the
 * text depends on its floats, so the text may be filled several times. `#fillBody` runs through
 * the sections that fit on the page and `#addColumns` places the columns of one of them.
 */
import { nextPageNumber, type SectionNode } from "@zorvy/zizove";
import { firstBlock, nextSection } from "../document/blocks.ts";
import { moveFloatsDown, type PageSurroundings, type PlacedFloat } from "../floats/Float.ts";
import { fillUntilFloatsAreStable } from "../floats/fillUntilFloatsAreStable.ts";
import type { FilledFlow, FlowTools } from "../flow/FlowTools.ts";
import { layoutExtras } from "../LayoutExtras.ts";
import type { ColumnLayout, FloatLayout, PageLayout } from "../PageLayout.ts";
import type { PageFieldContext } from "../paragraph/PageFieldContext.ts";
import { type FilledPage, readSectionPart, type SectionPart } from "./FilledPage.ts";
import { type ColumnsRegion, fillColumns } from "./fillColumns.ts";
import { layOutHeaderFooter, type PageHeaderFooter } from "./layOutHeaderFooter.ts";
import { PageNotes, type PageText } from "./PageNotes.ts";
import { type PageStart, pageStartOfSection } from "./PageStart.ts";
import { leftMarginOfPage, type SectionSetup } from "./SectionSetup.ts";
import type { SectionSetups } from "./SectionSetups.ts";

/** The fraction of the free height that is above the text, by vertical alignment. */
const shareAbove: Record<string, number | undefined> = { center: 0.5, bottom: 1 };

/** Lays out the page that starts at a position. `count` is the total number of pages, if known. */
export function fillPage(
  tools: FlowTools,
  setups: SectionSetups,
  position: PageStart,
  count: number | undefined,
): FilledPage {
  const displayed: PageFieldContext = { number: position.number, section: position.section, count, showsCount: false };
  // Must be set before `PageFiller` is created, because its constructor already lays out the
  // header and footer. The same object is returned as `fieldContext`.
  tools.paragraphs.page = displayed;
  tools.notes.lastBeforePage = position.notes?.lastReference;
  const tables = tools.tables.startPage();
  return {
    ...new PageFiller(tools, setups, position).fill(),
    start: position,
    seen: tools.changes.lastCheck,
    tables,
    fieldContext: displayed,
  };
}

class PageFiller {
  readonly #setup: SectionSetup;
  readonly #edges: PageHeaderFooter;
  /**
   * The result of the latest attempt at filling the text. `#fillText` replaces these arrays, so an
   * array taken from an earlier attempt stays intact.
   */
  #columns: ColumnLayout[] = [];
  #sections: SectionPart[] = [];
  #floats: readonly PlacedFloat[] = [];
  #surroundings: PageSurroundings;
  /** The bottom of the text region: above the footer, or above the footnotes. */
  #bottom = 0;

  constructor(
    private readonly tools: FlowTools,
    private readonly setups: SectionSetups,
    private readonly pageStart: PageStart,
  ) {
    this.#setup = setups.get(pageStart.section);
    this.#edges = layOutHeaderFooter(tools, this.#setup, pageStart);
    this.#surroundings = this.#edges.surroundings;
  }

  fill(): Pick<FilledPage, "page" | "next" | "sections" | "stories"> {
    const { section, number } = this.pageStart;
    const { width, height } = this.#setup;
    const { kind, header, footer, surroundings } = this.#edges;
    const whole = this.#fillText(this.#edges.bottom);
    // Notes only reduce the height of the text, so this first attempt has read all sections.
    const sections = this.#sections;
    // `PageNotes` can call back to fill the text again down to a higher `bottom`. The page below
    // therefore takes columns and floats from the returned `text`, not from the fields, which hold
    // the last attempt.
    const shared = new PageNotes(this.tools, this.pageStart, surroundings.body, (bottom) => this.#fillText(bottom));
    const { text, footnotes, endnotes, next, notes } = shared.fill(whole);
    const page: PageLayout = {
      width,
      height,
      section,
      number,
      isFirstOfSection: this.pageStart.cause === "section",
      kind,
      body: surroundings.body,
      columns: text.columns,
      header,
      footer,
      notes: footnotes,
      endnotes,
      floats: [...belowText(inOrderOfDepth(surroundings.floats)), ...text.floats],
    };
    const stories = [header, footer].flatMap((story) => story?.node ?? []);
    return { page, next, sections, stories: [...stories, ...notes] };
  }

  /** Fills the page with text down to `bottom`. */
  #fillText(bottom: number): PageText {
    const { surroundings } = this.#edges;
    this.#bottom = bottom;
    let next: PageStart | undefined;
    fillUntilFloatsAreStable((pinned, deferred) => {
      // The callback can run repeatedly, so it starts from nothing. Otherwise columns and floats
      // of an earlier run would be on the page twice.
      this.#columns = [];
      this.#sections = [];
      this.#floats = [];
      this.#surroundings = { ...surroundings, floats: [...surroundings.floats, ...pinned], deferred };
      next = this.#fillBody();
      return this.#floats;
    });
    // A float that is an obstacle but doesn't follow the text prevents the alignment, because the
    // lines were laid out around it at their present height.
    if (this.#floats.every(({ obstacle, followsText }) => followsText || !obstacle)) this.#alignVertically();
    return { columns: this.#columns, floats: inOrderOfDepth(this.#floats), next };
  }

  /** Fills the columns of consecutive sections, as long as they continue on the same page. */
  #fillBody(): PageStart | undefined {
    let { pageStart: position } = this;
    if (position.cause === "blank") return this.#leaveFor(position.section, position.number);
    let y = this.#edges.top;
    for (let firstColumn = 0; ; ) {
      const { section, number } = position;
      const following = nextSection(section);
      const setup = following && this.setups.get(following);
      // A section can't share a page with one of another paper size, whatever its type. Without a
      // following section the type is also "nextPage", so the last section's columns aren't
      // balanced.
      const type = setup && hasSamePaper(setup, this.#setup) ? setup.type : "nextPage";
      const filled = this.#addColumns(position, y, firstColumn, type === "continuous");
      const { rest, endedBy } = filled.at(-1)!;
      if (rest) {
        const hasBegun = filled.some(({ blocks, floats }) => blocks.length || floats.length);
        // Nothing of the section is on this page, so the next page counts as its first, with the
        // cause "section". The number is derived from `pageStart`, because `number` may already be
        // the section's own start value.
        if (!hasBegun)
          return pageStartOfSection(section, nextPageNumber(this.pageStart.number, section.getPgNumType()));
        // If a section that starts counting at 10 begins in the middle of page 4, its next page is
        // 11.
        return { section, flow: rest, number: number + 1, cause: endedBy ? "break" : "full" };
      }
      if (!following) return undefined;
      const { columns } = this.setups.get(section);
      firstColumn = type === "nextColumn" ? firstColumn + filled.length : 0;
      // With three columns of which one is filled, a "nextColumn" section continues at index 1.
      // Without a column left, or with a different number of columns, it starts on a new page.
      const hasFreeColumn = firstColumn > 0 && firstColumn < columns.length && setup!.columns.length === columns.length;
      if (endedBy === "page" || !(type === "continuous" || hasFreeColumn)) return this.#leaveFor(following, number);
      // A continuous section goes below the longest column so far. A section in the next column
      // keeps `y`, so that it stands beside the previous one.
      if (!firstColumn) y = this.#lowest;
      // If the section sets a page number, counting continues from it, although only the next page displays it.
      position = pageStartOfSection(following, following.getPgNumType()?.start ?? number);
    }
  }

  /** Returns the position of the next page for a section that starts on a new page. */
  #leaveFor(section: SectionNode, number: number): PageStart {
    const setup = this.setups.get(section);
    this.#sections.push(readSectionPart(section, setup, firstBlock(section), undefined));
    // `number` is the page being left. After page 3, a section of type "oddPage" would start on
    // page 4, so a blank page 4 comes first. When that page is left, 4 is even and the section can
    // start.
    const isWrongSide = setup.type === (number % 2 === 0 ? "evenPage" : "oddPage");
    if (isWrongSide) return { ...pageStartOfSection(section, number + 1), cause: "blank" };
    return pageStartOfSection(section, nextPageNumber(number, setup.numbering));
  }

  #addColumns(position: PageStart, y: number, firstColumn: number, isBalanced: boolean): FilledFlow[] {
    const { section, flow, cause } = position;
    const setup = this.setups.get(section);
    const columns = setup.columns.slice(firstColumn);
    const left = leftMarginOfPage(setup, this.pageStart.number);
    // `followsText` compares objects: `position` is the same object as `pageStart` only for the
    // first section on the page. The floats of earlier sections are included, so that this text
    // takes them into account.
    const region: ColumnsRegion = {
      columns,
      height: this.#bottom - y,
      isContinued: cause === "full" || (cause === "break" && this.tools.changes.compatibility.mode >= 15),
      followsText: position !== this.pageStart,
      isBalanced,
      surroundings: { ...this.#surroundings, x: left, y, floats: [...this.#surroundings.floats, ...this.#floats] },
    };
    // As long as the extra isn't available, the optional call below gives undefined and
    // `fillColumns` lays out the text without autofit.
    if (setup.autofit && !layoutExtras.autofit) layoutExtras.load("autofit");
    const filled =
      (setup.autofit && layoutExtras.autofit?.fillColumnsToFit(this.tools, flow, region, setup.autofit)) ??
      fillColumns(this.tools, flow, region);
    this.#sections.push(readSectionPart(section, setup, flow?.block, filled.at(-1)!.lastRead));
    for (const [index, { blocks, height, floats, rest }] of filled.entries()) {
      // Skips a column in which nothing fitted. An empty column without `rest` is kept, because it
      // carries the section break.
      if (!blocks.length && !floats.length && rest) continue;
      const x = left + columns[index]!.x;
      this.#floats = [...this.#floats, ...floats];
      this.#columns.push({
        section,
        x,
        y,
        width: columns[index]!.width,
        height,
        blocks,
        hasSeparator: setup.hasSeparators && index < filled.length - 1,
        sectionBreak: rest ? undefined : nextSection(section)?.getType(),
      });
    }
    return filled;
  }

  /** The bottom of the text that is already on the page. */
  get #lowest(): number {
    // Without columns this is the top of the text region.
    return Math.max(this.#edges.top, ...this.#columns.map(({ y, height }) => y + height));
  }

  /** Moves the text down according to the vertical alignment of the section. */
  #alignVertically(): void {
    const share = shareAbove[this.#setup.verticalAlignment];
    if (!share) return;
    // With 400 pixels free, "center" moves the text down by 200 and "bottom" by 400. Text that is
    // too high isn't moved up.
    const free = this.#bottom - this.#lowest;
    const shift = Math.max(0, free) * share;
    this.#columns = this.#columns.map((column) => ({ ...column, y: column.y + shift }));
    this.#floats = moveFloatsDown(this.#floats, shift);
  }
}

/**
 * Returns the floats of a header or footer. All of them are behind the text of the page, including page-sized
 * letterheads.
 */
function belowText(floats: readonly FloatLayout[]): FloatLayout[] {
  // Both groups keep their order, and the floats that were in front come last, so they stay above
  // the others.
  const inFront = floats.filter(({ isBehindText }) => !isBehindText).map((float) => ({ ...float, isBehindText: true }));
  return [...floats.filter(({ isBehindText }) => isBehindText), ...inFront];
}

function inOrderOfDepth(floats: readonly PlacedFloat[]): FloatLayout[] {
  return floats.toSorted((a, b) => a.depth - b.depth).map(({ layout, obstacle }) => ({ ...layout, obstacle }));
}

function hasSamePaper(a: SectionSetup, b: SectionSetup): boolean {
  return a.width === b.width && a.height === b.height;
}
