import {
  handleStatus,
  NetworkError,
  queuedRequest,
  RequestErrorCode,
  Restriction,
  type SessionApiClient,
  sessionAddress,
  type ViewerStatus,
} from "@zorvy/session-client";
import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import * as v from "valibot";
import { type DocumentCopy, uploadRecoveryCopy } from "../export/uploadRecoveryCopy.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { requestQueue } from "../session/requestQueue.ts";
import { createPageClient } from "../settings/createPageClient.ts";
import type { PgrTokenService } from "./PgrTokenService.ts";

/** The path for the viewer's file in routes that contain the path of a session. */
const VIEWER_PATH = "pgr";
/** Requests are also allowed in a draft, which still needs files of the original. */
const pace = { retryCount: 3, access: { allowedRestrictions: Restriction.Isolated } };

/** The time from which the user can use the AI again, in milliseconds since 1970. */
const aiLimits = v.object({ resetAt: v.optional(v.number(), 0) });
type AiLimits = v.InferOutput<typeof aiLimits>;

/** Whether a request fails if the server has no AI, instead of returning `null`. */
interface AiOptions {
  readonly throwOnDisabled?: boolean;
}

/** The requests to the viewer's server for one file. */
export class RequesterPgr {
  readonly #client: SessionApiClient;
  readonly #url: string;
  readonly #tokens: PgrTokenService;

  constructor(url: string, tokens: PgrTokenService, signal: AbortSignal) {
    this.#url = url;
    this.#tokens = tokens;
    this.#client = createPageClient({
      tokenProvider: () => tokens.token,
      renewAccess: () => tokens.refresh(),
      globalSignal: () => signal,
    });
  }

  status(): Promise<ViewerStatus> {
    return noting("PGR status poll", this.requestStatus());
  }

  downloadFile(fileName: string, signal?: AbortSignal): Promise<Response> {
    return noting("Snapshot download", this.requestFile(fileName, signal), "error");
  }

  /** Downloads one picture, without retries. */
  downloadAsset(assetIndex: number, signal: AbortSignal): Promise<Blob> {
    return noting("Asset download", this.#client.session.downloadFileGet({ url: this.#url, assetIndex }, { signal }));
  }

  /** Downloads the document as a PDF file, which must be ready. */
  @queuedRequest(requestQueue, pace)
  async downloadPrint(): Promise<Blob> {
    return this.#client.session.downloadPrint(this.#tokens.token, { url: this.#url });
  }

  // The addresses from which the browser can download the original file and the PDF file that the server has created.

  getSourceDownloadUrl(): string {
    return sessionAddress("downloadSource", this.#tokens.token, { mode: "ATTACHEMENT", url: this.#url });
  }

  getPrintDownloadUrl(): string {
    return sessionAddress("downloadPrint", this.#tokens.token, { url: this.#url });
  }

  /** Uploads a changed document, and returns its address on the server. */
  async uploadCopy(copy: DocumentCopy, resourceType?: string): Promise<string> {
    const uploadToken = await uploadRecoveryCopy(this.#client, VIEWER_PATH, copy, resourceType);
    return sessionAddress("downloadSnapshotRecovery", VIEWER_PATH, { uploadToken });
  }

  /** Asks the host to open a session for another document, and returns the server's response. */
  async switch(document: string, resourceType?: string): Promise<unknown> {
    try {
      return await this.requestSwitch(document, resourceType);
    } catch (error) {
      logger.error("Error in switch request", "network", { error });
      throw error;
    }
  }

  // Requests to the server's AI. They return `null` after a failure, but reject if the user has no requests left.

  aiTextSend(body: object, options?: AiOptions): Promise<unknown> {
    return orNull("ai-text send", this.#client.session.aiTextSend(VIEWER_PATH, body, this.#query), options);
  }

  aiTextPoll(sessionId: string, options?: AiOptions): Promise<unknown> {
    const ask = () => this.#client.session.aiTextPoll(VIEWER_PATH, { session_id: sessionId }, this.#query);
    return orNull("ai-text poll", this.enqueue(ask), options);
  }

  aiTextCancel(sessionId: string): Promise<unknown> {
    const cancelling = this.#client.session.aiTextCancel(VIEWER_PATH, { session_id: sessionId }, this.#query);
    return orNull("ai-text cancel", cancelling);
  }

  aiTextLimits(): Promise<AiLimits | null> {
    return readLimits(
      "ai-text limits",
      this.enqueue(() => this.#client.session.aiTextLimits(VIEWER_PATH, this.#query)),
    );
  }

  aiFormulaSend(body: object, options?: AiOptions): Promise<unknown> {
    return orNull("ai-formula v2 send", this.#client.session.aiFormulaSend2(VIEWER_PATH, body, this.#query), options);
  }

  aiFormulaPoll(taskId: string, options?: AiOptions): Promise<unknown> {
    const polling = this.#client.session.aiFormulaPoll2(VIEWER_PATH, { task_id: taskId }, this.#query);
    return orNull("ai-formula v2 poll", polling, options);
  }

  /** Without `operationIds`, cancels the whole task. */
  aiFormulaCancel(taskId: string, operationIds?: readonly string[]): Promise<unknown> {
    const body = { task_id: taskId, operation_ids: operationIds };
    return orNull("ai-formula v2 cancel", this.#client.session.aiFormulaCancel2(VIEWER_PATH, body, this.#query));
  }

  aiFormulaLimits(): Promise<AiLimits | null> {
    return readLimits(
      "ai-formula limits",
      this.enqueue(() => this.#client.session.aiFormulaLimits(VIEWER_PATH, this.#query)),
    );
  }

  @queuedRequest(requestQueue, pace)
  protected async requestStatus(): Promise<ViewerStatus> {
    const answer = await this.#client.session.pollStatusPost(this.#query);
    if (!answer) throw new VError("The server's answer is empty");
    return answer.status;
  }

  @queuedRequest(requestQueue, { ...pace, signalBy: (_fileName, signal) => signal })
  protected async requestFile(fileName: string, signal?: AbortSignal): Promise<Response> {
    return this.#client.session.downloadFile({ url: this.#url, fileName }, { format: "raw", signal });
  }

  @queuedRequest(requestQueue, {
    strategy: "takeLatest",
    access: { minLifecyclePhase: "locked", allowedRestrictions: Restriction.Isolated },
    timeout: 1000,
  })
  protected async requestSwitch(document: string, resourceType?: string): Promise<unknown> {
    return hostFrame().api?.switch(sessionAddress("switchAuthenticate", { type: resourceType }), document);
  }

  @queuedRequest(requestQueue)
  protected async enqueue(ask: () => Promise<unknown>): Promise<unknown> {
    return ask();
  }

  get #query() {
    return { url: this.#url };
  }
}

async function noting<Answer>(what: string, asked: Promise<Answer>, level: "warn" | "error" = "warn"): Promise<Answer> {
  try {
    return await asked;
  } catch (error) {
    const { status } = error as NetworkError;
    logger[level](`${what} failed, status code ${status}`, "network", { error });
    throw error;
  }
}

async function orNull(label: string, asked: Promise<unknown>, { throwOnDisabled }: AiOptions = {}): Promise<unknown> {
  try {
    return await asked;
  } catch (error) {
    const status = error instanceof NetworkError ? error.status : undefined;
    if (status === RequestErrorCode.e402 || (throwOnDisabled && status === RequestErrorCode.e404)) throw error;
    logger.warn(`Failed ${label} ${status}`, "network", { error });
    return null;
  }
}

/** Without an AI on the server, there is no limit to wait for. */
async function readLimits(label: string, asked: Promise<unknown>): Promise<AiLimits | null> {
  const noLimits = handleStatus(RequestErrorCode.e404, () => ({}));
  const answer = await orNull(label, asked, { throwOnDisabled: true }).catch(noLimits);
  return answer ? v.parse(aiLimits, answer) : null;
}
