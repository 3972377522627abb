import { LayoutBuilder, PagesView } from "@zorvy/core";
import { runInLongSlices, runInSlices } from "@zorvy/editor-shared";
import { fontRegistry, setFontKinds, viewport } from "@zorvy/graphics";
import { DocumentLayout, findUsedStyles, type PageLayout } from "@zorvy/mapper";
import { Initable, logger, observable, service, when } from "@zorvy/signals";
import { assertIsDefined, sleep } from "@zorvy/utils";
import type { DocumentNode, FontString } from "@zorvy/zizove";

/** A hidden window never paints, so opening a document doesn't wait longer than this for the first frame. */
const PAINT_LIMIT_MS = 300;

/** The layout of the open document, and its pages in the viewport. */
export class DocumentView extends Initable {
  @observable.ref accessor builder: LayoutBuilder | undefined;
  @observable.ref accessor pages: PagesView | undefined;
  @observable.ref accessor #isPainted = false;
  /** The pages that are displayed at the start of a long document until `builder` is set. */
  #beginning: readonly PageLayout[] = [];

  /** Whether the first page was painted, or never will be. */
  get hasAppeared(): boolean {
    return this.#isPainted || this.builder?.state === "failed";
  }

  get layout(): DocumentLayout {
    return this.#builder.layout;
  }

  /**
   * Displays the first screen of a document before the rest is loaded. `beginning` contains little more than that.
   * Resolves when it was painted.
   */
  async showBeginning(beginning: DocumentNode): Promise<void> {
    await loadFonts(beginning);
    this.#beginning = layOutDownTo(beginning, screen.height / viewport.zoom.value);
    this.#showPages();
    await this.whenPainted();
  }

  /**
   * Resolves after the first page was painted. Work that can wait should wait for this. Always resolves in a later
   * task.
   */
  async whenPainted(): Promise<void> {
    await (this.hasAppeared ? sleep(0) : Promise.race([when(() => this.hasAppeared), sleep(PAINT_LIMIT_MS)]));
  }

  /** Displays a document after loading the fonts of its first screen. Its pages replace those of `showBeginning`. */
  async show(document: DocumentNode): Promise<void> {
    const shownCount = this.#beginning.length;
    if (shownCount) {
      // Yields to input, because the user may be scrolling, and loading the document has just used a full slice.
      await sleep(0);
      // The layout restarts for each font that it has to load itself, so they are requested here.
      void runInSlices(findUsedStyles(document, loadFace));
    } else await loadFonts(document);
    const builder = new LayoutBuilder(document, () => this.pages!.visiblePages);
    this.onDestroy(builder);
    builder.runInit();
    // If there were fewer pages for a moment, the pane would lose its scroll position.
    builder.layOutUntil(() => builder.pages.length >= shownCount);
    builder.whenLaidOut().then(
      () => performance.mark("document-laid-out"),
      () => {},
    );
    this.builder = builder;
    this.#beginning = [];
    if (!this.pages) this.#showPages();
  }

  #showPages(): void {
    const pages = new PagesView(viewport, () => this.builder?.pages ?? this.#beginning);
    this.onDestroy(pages);
    pages.runInit();
    pages.afterRender.once(async () => {
      // The browser displays the frame only after this callback.
      await sleep(0);
      performance.mark("document-first-page");
      logger.info("First page is painted", "desktop", { additional: { time: Date.now() } });
      this.#isPainted = true;
    });
    this.pages = pages;
  }

  /** Resolves when `layout` contains all pages of the present document. Rejects if the layout fails. */
  whenLaidOut(): Promise<void> {
    return this.#builder.whenLaidOut();
  }

  get #builder(): LayoutBuilder {
    assertIsDefined(this.builder, "There is no document yet");
    return this.builder;
  }
}

export const documentView = service(DocumentView);

const loadFace = (style: FontString) => void fontRegistry.loadFaceOf(style);

/** Starts loading the first fonts while the rest of the document is searched for others. */
async function loadFonts(document: DocumentNode): Promise<void> {
  setFontKinds(document.fontKinds);
  await fontRegistry.loadFonts(await runInLongSlices(findUsedStyles(document, loadFace)));
  performance.mark("fonts-ready");
}

/**
 * Returns the first pages, up to a total height. The number of pages is left undetermined, because a footer would
 * display it.
 */
function layOutDownTo(document: DocumentNode, height: number): readonly PageLayout[] {
  const layout = new DocumentLayout(document);
  let pages: readonly PageLayout[] = [];
  for (const _pause of layout.update()) {
    if (layout.pages.length === pages.length) break;
    pages = layout.pages;
    if (pages.reduce((sum, page) => sum + page.height, 0) >= height) break;
  }
  return pages;
}
