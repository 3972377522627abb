import {
  AppLoadingState,
  DeadlockReason,
  documentAssets,
  exportService,
  HeldInput,
  printExecutor,
  type SaveState,
} from "@zorvy/editor-shared";
import { logger, when } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { fileNameOf } from "../export/fileNameOf.ts";
import { chunkDownloader } from "../host/ChunkDownloader.ts";
import { ServedHost } from "../host/ServedHost.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { requestViewerRedirect } from "../session/requestViewerRedirect.ts";
import { saveCopySwitch } from "../session/SaveCopySwitch.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { slowOpeningNotice } from "../session/SlowOpeningNotice.ts";
import { rum } from "../statistics/Rum.ts";
import { PgrStatusPoller } from "./PgrStatusPoller.ts";
import { describeTokenFailure, PgrTokenService } from "./PgrTokenService.ts";
import { parseLaunchSettings } from "./parseLaunchSettings.ts";
import { RequesterPgr } from "./RequesterPgr.ts";

const PICTURES_LIMIT = 10_000;

/**
 * Shows a document in the frame of the viewer, whose server has prepared it from the user's file. If this web page
 * can't show the document, the viewer does so in another way.
 */
export abstract class ViewerHost extends ServedHost {
  readonly #ended = new AbortController();
  readonly #tokens = new PgrTokenService(() => hostFrame().api?.getPgrToken());
  readonly #launch = parseLaunchSettings();
  #isHandedBack = false;
  readonly requester: RequesterPgr;
  readonly #poller: PgrStatusPoller;

  constructor(...args: ConstructorParameters<typeof ServedHost>) {
    super(...args);
    this.resourceName = this.#launch.title;
    const { signal } = this.#ended;
    this.requester = new RequesterPgr(this.#launch.fileUrl, this.#tokens, signal);
    this.#poller = new PgrStatusPoller(() => this.requester.status(), signal);
  }

  protected abstract load(): Promise<void>;

  /** Returns the document as a PDF file, including the user's edits. */
  protected abstract makePdf(signal?: AbortSignal): Promise<Blob | undefined>;

  /** The files with the contents of the document, in order. */
  protected async *downloadChunks(): AsyncGenerator<unknown> {
    const download = async (name: string, signal?: AbortSignal): Promise<unknown> =>
      (await this.requester.downloadFile(name, signal)).json();
    yield* chunkDownloader.download((await download("chunks.json")) as string[], download);
  }

  override init(): void {
    super.init();
    sessionAppStore.appMode = "View";
    slowOpeningNotice.enable();
    this.onDestroy(() => this.#ended.abort());
    this.onDestroy(this.#tokens);
    this.#tokens.onFailure((error) => this.#reportNoToken(error));
    void this.#open();
  }

  override get hasWriteAccess(): boolean {
    return sessionAppStore.offersDrafts;
  }

  /** A document that is only viewed has no save state, and a draft isn't saved until it has become a copy. */
  override get saveState(): SaveState | undefined {
    if (!sessionAppStore.isDraftMode) return undefined;
    return saveCopySwitch.phase === "idle" ? "changed" : "saving";
  }

  override async uploadCopy(): Promise<string> {
    // A picture from the web may still be loading.
    const hasPictures = when(() => !documentAssets().assets.some(({ status }) => status === "UPLOADING"));
    await Promise.race([hasPictures, sleep(PICTURES_LIMIT)]);
    hasPictures.cancel();
    return this.requester.uploadCopy(await this.copy(), this.#launch.resourceType);
  }

  override print(): Promise<void> {
    return printExecutor.execute(() => this.makePdf());
  }

  override exportPDF(): Promise<boolean> {
    return exportService.execute(fileNameOf("PDF"), (signal) => this.makePdf(signal));
  }

  /** Returns the PDF file that the server has created. Returns `undefined` for a draft, or if there is none. */
  protected async downloadPrint(): Promise<Blob | undefined> {
    if (sessionAppStore.isDraftMode || !(await this.#poller.waitPrint())) return undefined;
    return this.requester.downloadPrint();
  }

  /** Typing before the document has loaded starts a draft. */
  async #open(): Promise<void> {
    sessionAppStore.appLoadingState = AppLoadingState.Start;
    const heldInput = new HeldInput();
    heldInput.runInit();
    if (!(await this.#show())) return heldInput.destroy();
    sessionAppStore.appLoadingState = AppLoadingState.Complete;
    await heldInput.release();
  }

  /** Returns whether this web page shows the document. */
  async #show(): Promise<boolean> {
    if (!this.#launch.fileUrl) {
      logger.error("PGR entry has no resource url", "auth");
      // The host's own viewer couldn't show it, either.
      sessionAppStore.enterDeadlocked(DeadlockReason.CAN_NOT_LOAD);
      return false;
    }
    logger.info("PGR session starting", "service");
    rum.sendTimeMark("init-session");
    const hasToken = await this.#tokens.refresh().then(
      () => true,
      () => false,
    );
    if (!hasToken) return false;
    // There is no session, so skip the phases of joining one.
    sessionAppStore.finishLocked();
    sessionAppStore.finishSync();
    sessionAppStore.finishActualize();
    try {
      const failure = await this.#poller.waitSnapshot();
      if (failure) return await this.#handBack(failure, "TRANSFORMATOR_FAILED");
      await this.load();
      return true;
    } catch (error) {
      if (this.destroyed) return false;
      logger.error("Unable to open the document", "network", { error });
      return this.#handBack("load-failed", "DOWNLOAD_FAILED");
    }
  }

  /** If the document has loaded, it stays visible and the token is requested again later. */
  #reportNoToken(error: unknown): void {
    const additional = describeTokenFailure(error);
    if (sessionAppStore.isDocumentLoaded) {
      logger.warn("PGR token refresh failed after document was loaded", "auth", { additional });
    } else {
      logger.error("Failed to obtain PGR token", "auth", { error, additional });
      void this.#handBack("token", "CAN_NOT_LOAD", additional);
    }
  }

  /** Asks the host to show the file without this web page. Only the first reason counts. */
  async #handBack(reason: string, initError: string, details: Record<string, unknown> = { initError }): Promise<false> {
    if (this.#isHandedBack) return false;
    this.#isHandedBack = true;
    if (await requestViewerRedirect(reason, details)) return false;
    sessionAppStore.initError = initError;
    sessionAppStore.enterDeadlocked(DeadlockReason.CAN_NOT_LOAD);
    return false;
  }
}
