import { appSession } from "../appSession.ts";

/** Opens the files that the command line or other starts of the program ask for. */
export class OpenRequests {
  readonly #openFile: (path: string) => Promise<unknown>;
  /** In the order in which they were asked for. */
  readonly #waiting: string[] = [];

  constructor(openFile: (path: string) => Promise<unknown>) {
    this.#openFile = openFile;
  }

  /** Before the application is ready, files wait. While it quits, nothing opens. */
  request(paths: readonly string[]): void {
    if (appSession.isQuitting) return;
    this.#waiting.push(...paths);
    if (appSession.ready) void this.openPending();
  }

  async openPending(): Promise<void> {
    // Other files may arrive while one is being opened.
    for (let path = this.#waiting.shift(); path !== undefined; path = this.#waiting.shift()) await this.#openFile(path);
  }
}
