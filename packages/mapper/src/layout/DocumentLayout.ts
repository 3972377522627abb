import type { Task } from "@zorvy/utils";
import { type DocumentNode, SectionIdentity } from "@zorvy/zizove";
import { Changes } from "./Changes.ts";
import { firstBlock } from "./flow/blocks.ts";
import { FlowFiller } from "./flow/FlowFiller.ts";
import { beginningOf } from "./flow/FlowPlace.ts";
import type { FlowTools } from "./flow/FlowTools.ts";
import type { PageLayout } from "./PageLayout.ts";
import { fillPage } from "./page/fillPage.ts";
import type { PagePlace } from "./page/PagePlace.ts";
import { ParagraphStore } from "./paragraph/ParagraphStore.ts";

/** Lays out a document page by page. */
export class DocumentLayout {
  readonly #changes: Changes;
  readonly #tools: FlowTools;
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

  /** The pages that are laid out, from the first one on. */
  get pages(): readonly PageLayout[] {
    return this.#pages;
  }

  /** Lays out what has changed, and pauses after each page. */
  *update(): Task<void> {
    this.#changes.look();
    this.#pages = [];
    let place = this.#firstPlace();
    while (place) {
      const { page, next } = fillPage(this.#tools, place);
      this.#pages.push(page);
      place = next;
      yield;
    }
  }

  #firstPlace(): PagePlace | undefined {
    const section = this.document.effectiveFirstChild;
    if (!SectionIdentity.is(section)) return undefined;
    const first = firstBlock(section);
    const number = section.pgNumType?.start ?? 1;
    return { section, flow: first && beginningOf(first), number, isFirst: true, isContinued: false };
  }
}
