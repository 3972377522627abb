import { DocumentKind } from "@zorvy/constants";
import { decodePackage, packageSnapshot } from "@zorvy/core-contracts";
import { decodeValue, type EncodedValue, type OpenedPackage } from "@zorvy/desktop-ipc";
import {
  AppLoadingState,
  appStore,
  type CapturedDocument,
  type CaptureOptions,
  captureAssets,
  DesktopService,
  isPrintPreparationRenderer,
  pageAssets,
  runInSlices,
  type TrackedDocument,
} from "@zorvy/editor-shared";
import type { PageListener } from "@zorvy/graphics";
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { logger, service } from "@zorvy/signals";
import { assertIsDefined, exclusiveRunner, type Task, unwrap, VError } from "@zorvy/utils";
import {
  type Chunk,
  type DocumentNode,
  ElementCache,
  importDocument,
  readChunk,
  TextDocumentStructure,
  ZizoveModel,
} from "@zorvy/zizove";
import { commentStore } from "../comments/CommentStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { fileStore } from "../FileStore.ts";
import { showUnsentComment } from "../review/reviewActions.ts";
import { documentView } from "../view/DocumentView.ts";
import { renderDocument } from "../view/renderDocument.ts";
import { captureDocument, type SaveTarget } from "./captureDocument.ts";
import { pdfPreloader } from "./PdfPreloader.ts";
import { rehearseTyping } from "./rehearseTyping.ts";

/** Opens text documents, and writes them back into their packages. */
export class DocumentDesktopService extends DesktopService {
  readonly #captureExclusively = exclusiveRunner();
  #source: OpenedPackage | undefined;
  #target: SaveTarget | undefined;

  constructor() {
    super(DocumentKind.DOC);
  }

  protected override async open(): Promise<TrackedDocument> {
    const document = await (isPrintPreparationRenderer() ? this.#importCaptured() : this.#receiveConverted());
    this.loadTimingMarks.mark("documentConverted");
    this.loadTimingMarks.mark("documentSerialized");
    await documentView.show(document);
    if (!isPrintPreparationRenderer()) {
      // All features start once the document counts as loaded.
      await documentView.whenSeen();
      service.instantiate(pdfPreloader);
      void rehearseTyping();
    }
    return {
      get changedAt() {
        document.observeChanges();
        return document.changedAt;
      },
      get currentPoint() {
        return commandManager.currentPoint;
      },
    };
  }

  /** Captures run one after another, since all of them write into the same package. */
  override capture(options?: CaptureOptions): Promise<CapturedDocument> {
    return this.#captureExclusively(async () => {
      const { document } = fileStore;
      assertIsDefined(document, "There is no document yet");
      this.#target ??= await this.#openTarget();
      const captured = await captureDocument(document, this.#target, options);
      return { ...captured, ...(await captureAssets(captured.snapshot, pageAssets())) };
    });
  }

  override renderPdf(
    title: string,
    signal?: AbortSignal,
    _?: unknown,
    onPage?: PageListener,
  ): Promise<Blob | undefined> {
    return renderDocument(title, signal, onPage);
  }

  protected override get unsentComments(): string[] {
    return commentStore.unsentTexts;
  }

  protected override restoreUnsentComments(texts: readonly string[]): void {
    commentStore.restoreUnsent(texts);
    showUnsentComment();
  }

  protected override showUnsentComment(): void {
    showUnsentComment();
  }

  async #receiveConverted(): Promise<DocumentNode> {
    const [answer] = await Promise.all([
      this.loadTimingMarks.receive(() => this.conversion.request("openDocument", null)),
      this.#showBeginning(),
    ]);
    if (!answer.ok) appStore.initError = "DOWNLOAD_FAILED";
    const { chunk, source, hasUnsupportedContent } = unwrap(
      answer,
      (reason) => new VError(`The document can't be read: ${reason}`),
    );
    this.#source = source;
    fileStore.hasUnsupportedNodes = hasUnsupportedContent;
    appStore.appLoadingState = AppLoadingState.Chunks;
    return fileStore.load(decodePieces(chunk)).catch((error) => {
      appStore.initError = "TRANSFORMATOR_FAILED";
      throw error;
    });
  }

  /** The first screen of a long document doesn't wait for the rest. The document opens without it too. */
  async #showBeginning(): Promise<void> {
    try {
      const answer = await this.api.Beginning.ask();
      if (!answer.ok || !answer.payload) return;
      const chunk = decodeValue(answer.payload) as Chunk;
      // Its nodes have the ids of the document's, so they must not be found among those.
      await documentView.showBeginning(new ZizoveModel().run(() => readChunk(chunk)) as DocumentNode);
    } catch (error) {
      logger.warn("The beginning of the document can't be shown", "desktop", { error });
    }
  }

  /** A hidden page has no worker, and no user whom it would hold up. */
  async #importCaptured(): Promise<DocumentNode> {
    const captured = unwrap(await this.loadTimingMarks.requestFile(this.api), () => new VError("Unable to open file"));
    const { chunk, serializeMs } = importDocument(await decodePackage(captured, new OoxmlTransformer()));
    const serialized = performance.now();
    this.loadTimingMarks.mark("documentConverted", serialized - serializeMs);
    this.loadTimingMarks.mark("documentSerialized", serialized);
    return fileStore.load(chunk);
  }

  /** The package is only looked at when the document is first written. */
  async #openTarget(): Promise<SaveTarget> {
    assertIsDefined(this.#source, "There is no package yet");
    const structure = await runInSlices(readPackage(this.#source));
    const transformer = new OoxmlTransformer();
    transformer.ctx = this.#source.context;
    this.#source = undefined;
    return { structure, transformer, kept: new ElementCache() };
  }
}

/** One at a time: records that are dropped soon cost the collector next to nothing. */
function* decodePieces(pieces: EncodedValue<unknown[]>[]): Generator<Chunk[number]> {
  for (const piece of pieces) yield* decodeValue(piece) as Chunk;
}

function* readPackage({ parts }: OpenedPackage): Task<TextDocumentStructure> {
  const snapshot = packageSnapshot();
  for (const [path, value] of parts) {
    snapshot[path] = decodeValue(value);
    yield;
  }
  const structure = new TextDocumentStructure();
  yield* structure.initDeferred(snapshot);
  return structure;
}
