/*
 * Connects the desktop app's conversion with the document in the file store. Opening asks for the
 * converted document, loads its chunk and keeps the encoded package aside. The first capture
 * decodes that package into a structure and a transformer, which all later captures use again. A
 * capture therefore needs both a loaded document and a package from an earlier opening.
 */
import { DocumentKind } from "@zorvy/constants";
import { decodeValue, type EncodedValue, type OpenedPackage } from "@zorvy/desktop-ipc";
import {
  AppLoadingState,
  appStore,
  type CapturedDocument,
  DesktopService,
  type TrackedDocument,
} from "@zorvy/editor-shared";
import { OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { assertIsDefined, exclusiveRunner, unwrap, VError } from "@zorvy/utils";
import { lookNow, TextDocumentStructure } from "@zorvy/zizove";
import { fileStore } from "../FileStore/FileStore.ts";
import { captureDocument } from "./captureDocument.ts";

/** Opens text documents, and writes them back into their packages. */
export class DocumentDesktopService extends DesktopService {
  readonly #captureExclusively = exclusiveRunner();
  #source: EncodedValue<OpenedPackage> | undefined;
  #target: { structure: TextDocumentStructure; transformer: OoxmlTransformer } | undefined;

  constructor() {
    super(DocumentKind.DOC);
  }

  protected override async open(): Promise<TrackedDocument> {
    const answer = await this.loadTimingMarks.receive(() => this.conversion.request("openDocument", null));
    const { chunk, source } = unwrap(answer, (reason) => new VError(`The document can't be read: ${reason}`));
    appStore.appLoadingState = AppLoadingState.Chunks;
    this.#source = source;
    const document = await fileStore.load(decodeValue(chunk));
    return {
      // A getter, so that each access first observes changes and then gives the document's present
      // value, not the one from the time of opening.
      get changedAt() {
        document.observeChanges();
        return document.changedAt;
      },
      lookNow,
    };
  }

  /** Captures run one after another, since all of them write into the same package. */
  protected override capture(): Promise<CapturedDocument> {
    return this.#captureExclusively(async () => {
      const { document } = fileStore;
      assertIsDefined(document, "There is no document yet");
      // Assigned once: the package is decoded for the first capture only, and what one capture
      // writes into the structure is there for the next.
      const { structure, transformer } = (this.#target ??= this.#openTarget());
      return { ...(await captureDocument(document, structure, transformer)), assets: [] };
    });
  }

  /** The package is only looked at when the document is first written. */
  #openTarget() {
    assertIsDefined(this.#source, "There is no package yet");
    const { snapshot, context } = decodeValue(this.#source);
    // The encoded package isn't needed beside the decoded one, so its memory can be freed. A
    // second call would fail at the assertion above, which is why the result has to be kept in
    // `#target`.
    this.#source = undefined;
    const structure = new TextDocumentStructure();
    structure.init(snapshot);
    const transformer = new OoxmlTransformer();
    transformer.ctx = context;
    return { structure, transformer };
  }
}
