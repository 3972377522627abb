import type { Task } from "@zorvy/utils";
import { type DocumentNode, type ModelTreeNode, nextPageNumber, SectionIdentity, type TableNode } from "@zorvy/zizove";
import { LayoutChanges } from "./document/LayoutChanges.ts";
import { NoteMarks } from "./document/NoteMarks.ts";
import { layOutFigure } from "./figures/layOutFigure.ts";
import { FlowFiller } from "./flow/FlowFiller.ts";
import { isTableFlowPosition } from "./flow/FlowPosition.ts";
import type { FlowTools } from "./flow/FlowTools.ts";
import type { PageLayout } from "./PageLayout.ts";
import { type FilledPage, isPageValid } from "./page/FilledPage.ts";
import { fillPage } from "./page/fillPage.ts";
import { isSamePageStart, type PageStart, pageStartOfSection } from "./page/PageStart.ts";
import { SectionSetups } from "./page/SectionSetups.ts";
import { ParagraphCache } from "./paragraph/ParagraphCache.ts";
import { TableCache } from "./table/TableCache.ts";

/**
 * Maximum number of times that all pages are laid out. A footer with the number of pages can change its own height, and
 * thereby that number.
 */
const MAX_PASSES = 3;

/**
 * The pages of a document. `update` lays out what has changed since its last run: from the first page that depends on a
 * change to the first one that starts as before.
 *
 *     const layout = new DocumentLayout(document);
 *     for (const _pause of layout.update()) { … paint layout.pages, yield to other tasks … }
 *
 * If the document changes during an update, or `textMeasurer` reports a newly loaded font, abandon the task and start
 * another one.
 */
export class DocumentLayout {
  readonly #changes: LayoutChanges;
  readonly #tools: FlowTools;
  readonly #setups = new SectionSetups();
  readonly #filled: FilledPage[] = [];
  #pages: readonly PageLayout[] | undefined;
  #readyCount = 0;
  /** The number of pages after the last complete layout. */
  #pageCount: number | undefined;

  constructor(private readonly document: DocumentNode) {
    const changes = (this.#changes = new LayoutChanges(document));
    const notes = new NoteMarks(document, changes);
    const paragraphs = new ParagraphCache(changes, {
      markOf: (node) => notes.markOf(node),
      layOutFigure: (figure) => layOutFigure(tools, figure),
    });
    const tools: FlowTools = {
      changes,
      paragraphs,
      notes,
      tables: new TableCache(changes, paragraphs),
      fill: (from, region) => new FlowFiller(tools, region).fill(from),
    };
    this.#tools = tools;
  }

  /**
   * All pages. The array is replaced only if any page has changed. During an update, pages that it hasn't reached yet
   * are still the previous ones.
   */
  get pages(): readonly PageLayout[] {
    return (this.#pages ??= this.#filled.map(({ page }) => page));
  }

  /** Whether all pages up to this one are up to date. */
  isLayoutReadyThrough(index: number): boolean {
    return index < this.#readyCount && this.document.changedAt <= this.#changes.lastCheck;
  }

  /** Returns the displayed widths of a table's columns if they have changed since the file was read. */
  editedColumnWidthsOf(table: TableNode): readonly number[] | undefined {
    return this.#tools.tables.editedColumnWidthsOf(table);
  }

  /** Updates the pages, and pauses after each one that it has laid out. */
  *update(): Task<void> {
    this.#changes.detectChanges();
    this.#tools.notes.updateNumbers();
    this.#setups.refresh();
    this.#readyCount = 0;
    for (let pass = 0; pass < MAX_PASSES; pass++) {
      yield* this.#fillPages();
      const count = (this.#pageCount = this.#filled.length);
      if (this.#filled.every((filled) => fitsCount(filled, count))) break;
    }
  }

  /**
   * Lays out some pages before the running update reaches them, starting at their previous position. This displays the
   * effect of a keystroke while hundreds of pages above are still being laid out. The update replaces these pages if
   * they start elsewhere.
   */
  preview(first: number, last: number): void {
    let position = first > this.#readyCount ? this.#filled[first]?.start : undefined;
    if (position && !this.#canBeginAt(position)) return;
    for (let index = first; position && index <= last && index < this.#filled.length; index++) {
      const filled =
        this.#findReusablePage([this.#filled[index]!], position) ??
        fillPage(this.#tools, this.#setups, position, this.#pageCount);
      if (filled !== this.#filled[index]) this.#pages = undefined;
      this.#filled[index] = filled;
      position = filled.next;
    }
  }

  /**
   * Whether a position is still valid in the document. Returns false if notes or cells continue from the previous page,
   * because only that page can determine their position.
   */
  #canBeginAt({ section, flow, notes }: PageStart): boolean {
    if (!flow || notes || flow.block.destroyed || section.destroyed || flow.block.effectiveParent !== section)
      return false;
    if (isTableFlowPosition(flow)) return !flow.cells.size && flow.row < flow.block.effectiveMatrix.length;
    return !flow.at || flow.at < this.#tools.paragraphs.read(flow.block).text.length;
  }

  *#fillPages(): Task<void> {
    const known = new Map<ModelTreeNode, FilledPage[]>();
    for (const filled of this.#filled) {
      const others = known.get(keyOf(filled.start));
      if (others) others.push(filled);
      else known.set(keyOf(filled.start), [filled]);
    }
    let count = 0;
    for (let position = this.#firstPageStart(); position; position = this.#filled[count - 1]!.next) {
      const kept = this.#findReusablePage(known.get(keyOf(position)), position);
      const filled = kept ?? fillPage(this.#tools, this.#setups, position, this.#pageCount);
      if (filled !== this.#filled[count]) this.#pages = undefined;
      this.#filled[count] = filled;
      this.#readyCount = ++count;
      if (!kept) yield;
    }
    if (this.#filled.splice(count).length) this.#pages = undefined;
  }

  #findReusablePage(candidates: readonly FilledPage[] | undefined, position: PageStart): FilledPage | undefined {
    const filled = candidates?.find(({ start }) => isSamePageStart(start, position));
    const holds = filled && fitsCount(filled, this.#pageCount) && isPageValid(filled, this.#tools, this.#setups);
    return holds ? filled : undefined;
  }

  #firstPageStart(): PageStart | undefined {
    const section = this.document.effectiveFirstChild;
    return SectionIdentity.is(section)
      ? pageStartOfSection(section, nextPageNumber(undefined, section.getPgNumType()))
      : undefined;
  }
}

function keyOf({ flow, section }: PageStart): ModelTreeNode {
  return flow?.block ?? section;
}

function fitsCount({ fieldContext: displayed }: FilledPage, count: number | undefined): boolean {
  return !displayed.showsCount || displayed.count === count;
}
