import { LayoutBuilder, PagesView, viewport } from "@zorvy/core";
import { runInLongSlices } from "@zorvy/editor-shared";
import { type DocumentLayout, findUsedStyles, fontRegistry } from "@zorvy/mapper";
import { Initable, logger, observable, service } from "@zorvy/signals";
import { assertIsDefined } from "@zorvy/utils";
import type { DocumentNode } from "@zorvy/zizove";

/** The page's document as pages: laid out, and shown in the viewport. */
export class DocumentView extends Initable {
  @observable.ref accessor builder: LayoutBuilder | undefined;
  @observable.ref accessor pages: PagesView | undefined;
  @observable.ref accessor #isPainted = false;

  /** The user sees the first page, or never will. */
  get hasAppeared(): boolean {
    return this.#isPainted || this.builder?.state === "failed";
  }

  get layout(): DocumentLayout {
    return this.#builder.layout;
  }

  /** Begins to show a document, once its fonts are there. */
  async show(document: DocumentNode): Promise<void> {
    // The first fonts are on their way while the rest of the document is looked through.
    const styles = await runInLongSlices(findUsedStyles(document, (style) => void fontRegistry.loadFaceOf(style)));
    await fontRegistry.loadFonts(styles);
    performance.mark("fonts-ready");
    const builder = new LayoutBuilder(document, () => pages.inSight);
    const pages: PagesView = new PagesView(viewport, builder);
    for (const part of [builder, pages]) {
      this.onDestroy(part);
      part.runInit();
    }
    pages.afterRender.once(() => {
      performance.mark("document-first-page");
      logger.info("First page is painted", "desktop", { additional: { time: Date.now() } });
      this.#isPainted = true;
    });
    builder.whenLaidOut().then(
      () => performance.mark("document-laid-out"),
      () => {},
    );
    this.builder = builder;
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
