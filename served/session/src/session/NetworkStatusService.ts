import { type NetworkError, RequestErrorCode } from "@zorvy/session-client";
import { Initable, observable, service } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { editingSession } from "./EditingSession.ts";

/** Longer than any reachable server needs to respond. */
const CHECK_TIMEOUT = 10_000;
const CHECK_INTERVAL = 5000;

/**
 * Whether the session's server can be reached. The browser only reports whether there is any network at all, so after
 * its `online` event the server is pinged until it responds.
 */
export class NetworkStatusService extends Initable {
  @observable.ref accessor isOnline = true;
  #isSystemOffline = false;
  #isChecking = false;
  readonly #ended = new AbortController();

  override init(): void {
    super.init();
    const { signal } = this.#ended;
    window.addEventListener("offline", () => this.#goOffline(), { signal });
    window.addEventListener("online", () => void this.checkNetwork(), { signal });
    this.onDestroy(() => this.#ended.abort());
    if (!navigator.onLine) this.#goOffline();
  }

  /** Call this when the server seems to be unreachable. */
  async checkNetwork(): Promise<void> {
    this.#isSystemOffline = !navigator.onLine;
    if (this.#isChecking) return;
    this.#isChecking = true;
    try {
      while (!this.#isSystemOffline && !(await this.#isReachable())) {
        this.isOnline = false;
        await sleep(CHECK_INTERVAL, this.#ended.signal);
      }
      this.isOnline = !this.#isSystemOffline;
    } catch {
      // The service was destroyed.
    } finally {
      this.#isChecking = false;
    }
  }

  #goOffline(): void {
    this.#isSystemOffline = true;
    this.isOnline = false;
  }

  /** Any response counts, even an error. */
  async #isReachable(): Promise<boolean> {
    const signal = AbortSignal.any([this.#ended.signal, AbortSignal.timeout(CHECK_TIMEOUT)]);
    try {
      await editingSession.client.session.ping(editingSession.requestPath, { signal });
      return true;
    } catch (error) {
      this.#ended.signal.throwIfAborted();
      return (error as NetworkError).status !== RequestErrorCode.eClient;
    }
  }
}

export const networkStatusService = service(NetworkStatusService);
