import { appSession } from "../appSession.ts";

/** Opens the files that the system, the command line or another start of the program asks for. */
export class OpenRequests {
  readonly #openFile: (path: string) => Promise<unknown>;

  constructor(openFile: (path: string) => Promise<unknown>) {
    this.#openFile = openFile;
  }

  /** Before the application is ready, a file waits, and a later one takes its place. While it quits, nothing opens. */
  request(path: string): void {
    if (appSession.isQuitting) return;
    appSession.fileToOpen = path;
    if (appSession.ready) void this.openPending();
  }

  async openPending(): Promise<void> {
    // Another file may arrive while one is being opened.
    for (let path = this.#take(); path !== undefined; path = this.#take()) await this.#openFile(path);
  }

  #take(): string | undefined {
    const path = appSession.fileToOpen;
    appSession.fileToOpen = undefined;
    return path;
  }
}
