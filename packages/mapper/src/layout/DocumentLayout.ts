import type { Task } from "@zorvy/utils";
import { type DocumentNode, type ModelTreeNode, SectionIdentity } from "@zorvy/zizove";
import { Changes } from "./Changes.ts";
import { firstBlock } from "./flow/blocks.ts";
import { FlowFiller } from "./flow/FlowFiller.ts";
import { beginningOf } from "./flow/FlowPlace.ts";
import type { FlowTools } from "./flow/FlowTools.ts";
import type { PageLayout } from "./PageLayout.ts";
import { type FilledPage, isCurrent } from "./page/FilledPage.ts";
import { fillPage, renumberPage } from "./page/fillPage.ts";
import { isSamePage, type PagePlace } from "./page/PagePlace.ts";
import { SectionSetups } from "./page/SectionSetups.ts";
import { ParagraphStore } from "./paragraph/ParagraphStore.ts";

/**
 * The pages of a document. `update` lays out what has changed since it ran last: from the first page that reads a change to
 * the first one that begins as it did before.
 *
 *     const layout = new DocumentLayout(document);
 *     for (const _pause of layout.update()) { … paint layout.pages, let others work … }
 *
 * When the document changes meanwhile, drop the task and begin another one.
 */
export class DocumentLayout {
  readonly #changes: Changes;
  readonly #tools: FlowTools;
  readonly #setups = new SectionSetups();
  #filled: FilledPage[] = [];
  #pages: PageLayout[] = [];

  constructor(private readonly document: DocumentNode) {
    const changes = (this.#changes = new Changes(document));
    const tools: FlowTools = {
      changes,
      paragraphs: new ParagraphStore(changes),
      fill: (from, room) => new FlowFiller(tools, room).fill(from),
    };
    this.#tools = tools;
  }

  /** The pages from the first one on. During an update, those that it hasn't come to are as they were before. */
  get pages(): readonly PageLayout[] {
    return this.#pages;
  }

  /** Makes the next update lay out everything again, as it has to when a font has arrived. */
  invalidate(): void {
    this.#changes.markEverything();
  }

  /** Brings the pages up to date, and pauses after each one that it had to lay out. */
  *update(): Task<void> {
    this.#changes.look();
    this.#setups.refresh();
    const before = this.#filled;
    const known = new Map<ModelTreeNode, FilledPage[]>();
    for (const filled of before) {
      const key = filled.start.flow?.block ?? filled.start.section;
      known.set(key, [...(known.get(key) ?? []), filled]);
    }
    const filled: FilledPage[] = [];
    for (let place = this.#firstPlace(); place; place = filled.at(-1)!.next) {
      const candidates = known.get(place.flow?.block ?? place.section);
      const kept = candidates && this.#findKept(candidates, place);
      const page = kept ?? fillPage(this.#tools, this.#setups, place);
      filled.push(page);
      if (page === before[filled.length - 1]) continue;
      this.#show([...filled, ...before.slice(filled.length)]);
      if (!kept) yield;
    }
    this.#show(filled);
  }

  #findKept(candidates: readonly FilledPage[], place: PagePlace): FilledPage | undefined {
    for (const filled of candidates) {
      const { start } = filled;
      if (!isSamePage({ ...start, number: place.number }, place)) continue;
      if (!isCurrent(filled, this.#changes, this.#setups)) return undefined;
      return start.number === place.number ? filled : renumberPage(this.#tools, this.#setups, filled, place);
    }
    return undefined;
  }

  #show(filled: FilledPage[]): void {
    this.#filled = filled;
    this.#pages = filled.map(({ page }) => page);
  }

  #firstPlace(): PagePlace | undefined {
    const section = this.document.effectiveFirstChild;
    if (!SectionIdentity.is(section)) return undefined;
    const first = firstBlock(section);
    const number = section.pgNumType?.start ?? 1;
    return { section, flow: first && beginningOf(first), number, isFirst: true, isContinued: false };
  }
}
