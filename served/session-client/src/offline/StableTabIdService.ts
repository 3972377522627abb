import { Initable, logger } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";

const STORED_ID = "zrv-stable-tab-id";
/**
 * How long a reloaded web page waits for its previous instance to release the id. If the tab was duplicated, the id is
 * never released.
 */
const RELOAD_MS = 500;

/** The prefix of the lock that a web page holds while it is open. */
export const TAB_LOCK = "zorvy-tab-";

/** Provides an id for this tab that is unique among all open tabs and is kept when the web page is reloaded. */
export class StableTabIdService extends Initable {
  /** Empty until `ready` has resolved. */
  stableTabId = "";
  readonly #ready = withResolvers<string>();
  readonly #closed = withResolvers();

  get ready(): Promise<string> {
    return this.#ready.promise;
  }

  override init(): void {
    super.init();
    this.onDestroy(() => this.#closed.resolve());
    this.#choose().catch((error) => {
      logger.warn("The page can't keep its id", "offline", { error });
      this.stableTabId = crypto.randomUUID();
      this.#ready.resolve(this.stableTabId);
    });
  }

  async #choose(): Promise<void> {
    let id = sessionStorage.getItem(STORED_ID);
    if (!id || !(await this.#hold(id, AbortSignal.timeout(RELOAD_MS)))) {
      id = crypto.randomUUID();
      sessionStorage.setItem(STORED_ID, id);
      // No other web page has this id, so wait for the lock as long as necessary. Without the lock, this web page would
      // count as closed.
      await this.#hold(id);
    }
    this.stableTabId = id;
    this.#ready.resolve(id);
  }

  /**
   * Acquires the lock for an id, and returns whether that succeeded. `signal` ends the wait for another web page to
   * release it.
   */
  #hold(id: string, signal?: AbortSignal): Promise<boolean> {
    const { locks } = navigator;
    if (!locks) return Promise.resolve(true);
    return new Promise((resolve) => {
      const hold = () => {
        resolve(true);
        return this.#closed.promise;
      };
      locks.request(TAB_LOCK + id, { signal }, hold).catch(() => resolve(false));
    });
  }
}
