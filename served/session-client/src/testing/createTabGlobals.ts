/**
 * Imitates the parts of the Web Locks API and of session storage that a tab uses. Requests with
 * the same lock name run one after another, and an entry in the map lasts until its work has
 * settled.
 */
type Work = (lock: { name: string } | null) => unknown;

/** A fake for `navigator.locks`. */
class TestLocks {
  readonly #held = new Map<string, Promise<unknown>>();

  async request(name: string, ...given: [LockOptions, Work] | [Work]): Promise<void> {
    const [{ signal, ifAvailable }, work] = given.length === 2 ? given : [{} as LockOptions, given[0]];
    if (ifAvailable && this.#held.has(name)) return void (await work(null));
    const aborted = new Promise((_, reject) => signal?.addEventListener("abort", () => reject(signal.reason)));
    // Without this handler, an abort after the lock is obtained would be an unhandled rejection.
    aborted.catch(() => {});
    // A loop, because one release wakes all waiters: the first takes the lock, and the others must
    // wait again.
    while (this.#held.has(name)) await Promise.race([this.#held.get(name), aborted]);
    const done = Promise.resolve(work({ name })).finally(() => this.#held.delete(name));
    this.#held.set(name, done);
    await done;
  }

  async query() {
    return { held: [{ name: "another lock" }, ...[...this.#held.keys()].map((name) => ({ name }))] };
  }
}

/** Fakes for globals of a browser: the locks that all tabs share, and the storage of one tab. */
export function createTabGlobals() {
  const storage = new Map<string, string>();
  return {
    navigator: { locks: new TestLocks() },
    sessionStorage: {
      getItem: (key: string) => storage.get(key) ?? null,
      setItem: (key: string, value: string) => storage.set(key, value),
    },
  };
}
