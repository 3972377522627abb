import { basename, dirname, join } from "node:path";
import { userFiles } from "@zorvy/desktop-shell";
import { EMPTY_PATH, FileSystem } from "@zorvy/files";
import { Initable, logger, reaction } from "@zorvy/signals";
import { debounce, sleep } from "@zorvy/utils";
import type { State } from "./State.ts";
import type { DocumentSaver } from "./saving/DocumentSaver.ts";

/** How long other programs may take to save a file by renaming the old one and moving the new one into its place. */
const REPLACEMENT_MS = 300;

/** Follows a document's file when it is renamed within its folder, and detects when it is changed or deleted. */
export class FileWatcher extends Initable {
  readonly #state: State;
  readonly #saver: Pick<DocumentSaver, "running">;
  readonly #follow: (path: string) => void;
  #stopWatching = () => {};

  constructor(state: State, saver: Pick<DocumentSaver, "running">, follow: (path: string) => void) {
    super();
    this.#state = state;
    this.#saver = saver;
    this.#follow = follow;
  }

  override init(): void {
    super.init();
    this.onDestroy(() => this.#stopWatching());
    this.onDestroy(this.#checkFileSoon.cancel);
    reaction(
      () => this.#state.path,
      (path) => this.#watch(path),
      { fireImmediately: true },
    );
  }

  #watch(path: string): void {
    this.#stopWatching();
    this.#stopWatching = () => {};
    if (path === EMPTY_PATH) return;
    const folder = dirname(path);
    logger.info("Starting file watcher", "desktop", { additional: { folder, path } });
    const stop = userFiles.watch(path, (name) => {
      if (name !== basename(path)) void this.#consider(join(folder, name));
      this.#checkFileSoon();
    });
    this.#stopWatching = () => {
      stop();
      logger.info("File watcher stopped", "desktop");
    };
  }

  /** Delayed until another program has finished replacing or renaming the file. */
  readonly #checkFileSoon = debounce(async () => {
    // The version written by a running save is only known when the save ends.
    await this.#saver.running;
    const wasGone = this.#state.isFileGone;
    await this.#state.checkFile();
    if (!wasGone && this.#state.isFileGone) logger.warn("File deleted externally", "desktop");
  }, 2 * REPLACEMENT_MS);

  /**
   * Adopts a path that has just appeared as the document's new path, if the file stays there and its old path stays
   * empty.
   */
  async #consider(path: string): Promise<void> {
    if (!(await this.#hasMovedTo(path))) return;
    await sleep(REPLACEMENT_MS);
    if (!(await this.#hasMovedTo(path)) || this.destroyed) return;
    logger.info("File renamed detected", "desktop", { additional: { oldPath: this.#state.path, path } });
    this.#follow(path);
  }

  async #hasMovedTo(path: string): Promise<boolean> {
    const { path: oldPath, contents } = this.#state;
    const status = await userFiles.ask("findStatus", path);
    if (!contents?.version || !status.ok || !FileSystem.isSameFile(status.payload.version, contents.version))
      return false;
    // A save may have given the document another file since.
    return (await userFiles.isMissing(oldPath)) === true && this.#state.contents === contents;
  }
}
