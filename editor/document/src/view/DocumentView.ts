import { LayoutBuilder, PagesView } from "@zorvy/core";
import { runInLongSlices, runInSlices } from "@zorvy/editor-shared";
import { fontRegistry, setFontKinds, viewport } from "@zorvy/graphics";
import { DocumentLayout, findUsedStyles, type PageLayout } from "@zorvy/mapper";
import { Initable, logger, observable, service, when } from "@zorvy/signals";
import { assertIsDefined, sleep } from "@zorvy/utils";
import type { DocumentNode, FontString } from "@zorvy/zizove";

/** A window that is hidden paints nothing, and its document has to open all the same. */
const PAINT_LIMIT_MS = 300;

/** The page's document as pages: laid out, and shown in the viewport. */
export class DocumentView extends Initable {
  @observable.ref accessor builder: LayoutBuilder | undefined;
  @observable.ref accessor pages: PagesView | undefined;
  @observable.ref accessor #isPainted = false;
  /** What `pages` shows of a long document until there is a `builder`. */
  #beginning: readonly PageLayout[] = [];

  /** The user sees the first page, or never will. */
  get hasAppeared(): boolean {
    return this.#isPainted || this.builder?.state === "failed";
  }

  get layout(): DocumentLayout {
    return this.#builder.layout;
  }

  /** Shows the first screen of a document from a model that holds little more. Resolves when the user sees it. */
  async showBeginning(beginning: DocumentNode): Promise<void> {
    await loadFonts(beginning);
    this.#beginning = layOutDownTo(beginning, screen.height / viewport.zoom.value);
    this.#showPages();
    await this.whenSeen();
  }

  /**
   * Whatever can wait a moment should wait for this, and leave the page to its first frame. It ends in a later task.
   */
  async whenSeen(): Promise<void> {
    await (this.hasAppeared ? sleep(0) : Promise.race([when(() => this.hasAppeared), sleep(PAINT_LIMIT_MS)]));
  }

  /**
   * Begins to show a document, once the fonts of its first screen are there. Its pages take the place of its beginning.
   */
  async show(document: DocumentNode): Promise<void> {
    const shownCount = this.#beginning.length;
    if (shownCount) {
      // The user may be scrolling, and the document's last nodes have just taken their slice.
      await sleep(0);
      // Each font that the layout comes upon by itself makes it begin again.
      void runInSlices(findUsedStyles(document, loadFace));
    } else await loadFonts(document);
    const builder = new LayoutBuilder(document, () => this.pages!.visiblePages);
    this.onDestroy(builder);
    builder.runInit();
    // With fewer pages for a moment, the pane would lose the place to which the user has scrolled.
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
      // The browser has yet to put the frame on the screen.
      await sleep(0);
      performance.mark("document-first-page");
      logger.info("First page is painted", "desktop", { additional: { time: Date.now() } });
      this.#isPainted = true;
    });
    this.pages = pages;
  }

  /** Resolves when `layout` has all pages of the document as it is now, and rejects when they can't be made. */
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

/** The first fonts are on their way while the rest of the document is looked through. */
async function loadFonts(document: DocumentNode): Promise<void> {
  setFontKinds(document.fontKinds);
  await fontRegistry.loadFonts(await runInLongSlices(findUsedStyles(document, loadFace)));
  performance.mark("fonts-ready");
}

/** The first pages, as far as they reach down to a height. They are never counted: a footer would show that number. */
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
