import { appSession } from "../appSession.ts";

/** Opens the files requested by the command line or by second launches. */
export class OpenRequests {
  readonly #openFile: (path: string) => Promise<unknown>;
  /** In the order of the requests. */
  readonly #waiting: string[] = [];

  constructor(openFile: (path: string) => Promise<unknown>) {
    this.#openFile = openFile;
  }

  /** Opens files, after the application is ready. Ignored while it quits. */
  request(paths: readonly string[]): void {
    if (appSession.isQuitting) return;
    this.#waiting.push(...paths);
    if (appSession.ready) void this.openPending();
  }

  async openPending(): Promise<void> {
    // More files may arrive while one is being opened.
    for (let path = this.#waiting.shift(); path !== undefined; path = this.#waiting.shift()) await this.#openFile(path);
  }
}
