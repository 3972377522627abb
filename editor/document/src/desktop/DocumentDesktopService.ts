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
  documentAssets,
  isPrintPreparationRenderer,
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
import { editorSelection } from "../positions/EditorSelection.ts";
import { nextPosition, previousPosition } from "../positions/positions.ts";
import { showUnsentComment } from "../review/reviewActions.ts";
import { documentView } from "../view/DocumentView.ts";
import { renderDocument } from "../view/renderDocument.ts";
import { captureDocument, type SaveTarget } from "./captureDocument.ts";
import { pdfPreloader } from "./PdfPreloader.ts";
import { rehearseTyping } from "./rehearseTyping.ts";

/** Opens text documents, and saves them into their packages. */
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
      // All features start after the document counts as loaded, so this waits for the first frame.
      await documentView.whenPainted();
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

  /** Captures run one after the other, because they all write into the same package. */
  override capture(options?: CaptureOptions): Promise<CapturedDocument> {
    return this.#captureExclusively(async () => {
      const { document } = fileStore;
      assertIsDefined(document, "There is no document yet");
      this.#target ??= await this.#openTarget();
      const captured = await captureDocument(document, this.#target, options);
      return { ...captured, ...(await captureAssets(captured.snapshot, documentAssets())) };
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

  /**
   * At the beginning of a document, the caret may not have been placed by the user. Typed text only belongs there if
   * the document is empty.
   */
  protected override canTakeTypedText(): boolean {
    const { caret } = editorSelection;
    return super.canTakeTypedText() && !!caret && (!!previousPosition(caret) || !nextPosition(caret));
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

  /**
   * Displays the first screen of a long document before the rest is loaded. If this fails, the document opens without
   * it.
   */
  async #showBeginning(): Promise<void> {
    try {
      const answer = await this.api.Beginning.ask();
      if (!answer.ok || !answer.payload) return;
      const chunk = decodeValue(answer.payload) as Chunk;
      // Uses a separate model, because the nodes have the same ids as those of the complete document.
      await documentView.showBeginning(new ZizoveModel().run(() => readChunk(chunk)) as DocumentNode);
    } catch (error) {
      logger.warn("The beginning of the document can't be shown", "desktop", { error });
    }
  }

  /** Converts the document in this renderer. A hidden window has no worker, and there is no user to block. */
  async #importCaptured(): Promise<DocumentNode> {
    const captured = unwrap(await this.loadTimingMarks.requestFile(this.api), () => new VError("Unable to open file"));
    const { chunk, serializeMs } = importDocument(await decodePackage(captured, new OoxmlTransformer()));
    const serialized = performance.now();
    this.loadTimingMarks.mark("documentConverted", serialized - serializeMs);
    this.loadTimingMarks.mark("documentSerialized", serialized);
    return fileStore.load(chunk);
  }

  /** Reads the package when the document is first saved. */
  async #openTarget(): Promise<SaveTarget> {
    assertIsDefined(this.#source, "There is no package yet");
    const structure = await runInSlices(readPackage(this.#source));
    const transformer = new OoxmlTransformer();
    transformer.ctx = this.#source.context;
    this.#source = undefined;
    return { structure, transformer, kept: new ElementCache() };
  }
}

/** Decodes the pieces one at a time, because short-lived objects are cheap to collect. */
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
