/*
 * Fetches the status, files, pictures and PDF of one document from the viewer's server. All
 * requests go through one session client that takes its token from the token service and shares
 * the signal given to the constructor. File and PDF downloads are repeated after transient network
 * errors, whereas status and picture requests are tried once here.
 */
import type { ViewerStatus } from "@zorvy/session-client";
import { createSessionApiClient, sessionClientOptions, TransientNetworkError } from "@zorvy/session-client";
import { sleep, VError } from "@zorvy/utils";
import type { PgrTokenService } from "./PgrTokenService.ts";

/**
 * Counts the attempts after the first, so a request is made at most four times.
 */
const RETRIES = 3;
const FIRST_RETRY = 300;

/** What the viewer's server has of one file. */
export class RequesterPgr {
  readonly #session;
  readonly #url: string;
  readonly #tokens: PgrTokenService;
  readonly #signal: AbortSignal;

  constructor(url: string, tokens: PgrTokenService, signal: AbortSignal) {
    this.#url = url;
    this.#tokens = tokens;
    this.#signal = signal;
    const client = createSessionApiClient(
      sessionClientOptions({
        // A function, so that a token renewed in the meantime is picked up.
        tokenProvider: () => tokens.token,
        renewAccess: () => tokens.refresh(),
        globalSignal: () => signal,
      }),
    );
    this.#session = client.session;
  }

  async status(): Promise<ViewerStatus> {
    const answer = await this.#session.pollStatusPost({ url: this.#url });
    if (!answer) throw new VError("The server's answer is empty");
    return answer.status;
  }

  /** One file of the snapshot. */
  downloadFile(fileName: string, signal?: AbortSignal): Promise<Response> {
    return this.#repeat(() => this.#session.downloadFile({ url: this.#url, fileName }, { format: "raw", signal }));
  }

  /** One picture. Who asks for it also repeats that. */
  downloadAsset(assetIndex: number, signal: AbortSignal): Promise<Blob> {
    return this.#session.downloadFileGet({ url: this.#url, assetIndex }, { signal });
  }

  /** The document as a PDF file, which has to be ready. */
  downloadPrint(): Promise<Blob> {
    // The token is read inside the callback, so each attempt uses the current one.
    return this.#repeat(() => this.#session.downloadPrint(this.#tokens.token, { url: this.#url }));
  }

  async #repeat<Answer>(request: () => Promise<Answer>): Promise<Answer> {
    for (let retries = 0; ; retries++) {
      try {
        return await request();
      } catch (error) {
        // Other errors are passed on at once, and so is the transient error of the last attempt.
        if (!(error instanceof TransientNetworkError) || retries === RETRIES) throw error;
        // The waits double: 300, 600, then 1200. They get the signal of the whole requester, not
        // the one passed to `downloadFile`.
        await sleep(FIRST_RETRY * 2 ** retries, this.#signal);
      }
    }
  }
}
