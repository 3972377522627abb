import {
  createSessionApiClient,
  queuedRequest,
  Restriction,
  recoveryCopyAddress,
  type SessionApiClient,
  sessionClientOptions,
  type ViewerStatus,
} from "@zorvy/session-client";
import { VError } from "@zorvy/utils";
import { type DocumentCopy, uploadRecoveryCopy } from "../export/uploadRecoveryCopy.ts";
import { requestQueue } from "../session/requestQueue.ts";
import type { PgrTokenService } from "./PgrTokenService.ts";

/** Stands for the file in the routes that documents with a session have. */
const VIEWER_PATH = "pgr";
/** A draft still needs what the original has. */
const pace = { retryCount: 3, access: { allowedRestrictions: Restriction.Isolated } };

/** What the viewer's server has of one file. */
export class RequesterPgr {
  readonly #client: SessionApiClient;
  readonly #url: string;
  readonly #tokens: PgrTokenService;

  constructor(url: string, tokens: PgrTokenService, signal: AbortSignal) {
    this.#url = url;
    this.#tokens = tokens;
    this.#client = createSessionApiClient(
      sessionClientOptions({
        tokenProvider: () => tokens.token,
        renewAccess: () => tokens.refresh(),
        globalSignal: () => signal,
      }),
    );
  }

  async status(): Promise<ViewerStatus> {
    const answer = await this.#client.session.pollStatusPost({ url: this.#url });
    if (!answer) throw new VError("The server's answer is empty");
    return answer.status;
  }

  /** One file of the snapshot. */
  @queuedRequest(requestQueue, { ...pace, signalBy: (_fileName, signal) => signal })
  async downloadFile(fileName: string, signal?: AbortSignal): Promise<Response> {
    return this.#client.session.downloadFile({ url: this.#url, fileName }, { format: "raw", signal });
  }

  /** Downloads one picture. It is up to the caller to ask again after a failure. */
  downloadAsset(assetIndex: number, signal: AbortSignal): Promise<Blob> {
    return this.#client.session.downloadFileGet({ url: this.#url, assetIndex }, { signal });
  }

  /** The document as a PDF file, which has to be ready. */
  @queuedRequest(requestQueue, pace)
  async downloadPrint(): Promise<Blob> {
    return this.#client.session.downloadPrint(this.#tokens.token, { url: this.#url });
  }

  /** Leaves a changed document with the server, and returns its address there. */
  async uploadCopy(copy: DocumentCopy, resourceType?: string): Promise<string> {
    const uploadToken = await uploadRecoveryCopy(this.#client, VIEWER_PATH, copy, resourceType);
    return recoveryCopyAddress(VIEWER_PATH, uploadToken);
  }
}
