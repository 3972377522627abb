import { Initable, logger } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";

const STORED_ID = "zrv-stable-tab-id";
/** How long a page that is reloaded may still hold its id. A tab that was duplicated holds it for good. */
const RELOAD_MS = 500;

/** The lock that a page holds for as long as it is open. */
export const TAB_LOCK = "zorvy-tab-";

/** Names this page among all that are open, also after it was reloaded. */
export class StableTabIdService extends Initable {
  /** Is there when `ready` has resolved. */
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
      // No other page has it, however long a busy browser takes to say so. One that held none would count as closed.
      await this.#hold(id);
    }
    this.stableTabId = id;
    this.#ready.resolve(id);
  }

  /** Takes an id for this page, and returns whether no other page has it. A signal ends the wait for that. */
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
