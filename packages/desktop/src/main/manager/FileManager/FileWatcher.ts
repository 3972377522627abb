/*
 * Keeps `path` in the shared `State` right when the document's file gets a new name in the same
 * folder. A reaction on the folder of `path` replaces the watcher, and each rename event leads to
 * a check of the file behind the reported name.
 */
import { type FSWatcher, watch } from "node:fs";
import { dirname, join } from "node:path";
import { Initable, logger, reaction } from "@zorvy/signals";
import { EMPTY_PATH, FileSystem } from "../../components/fileSystem/FileSystem.ts";
import type { State } from "./State.ts";

/** Follows a document's file when somebody renames it in its folder. */
export class FileWatcher extends Initable {
  readonly #state: State;
  #watcher: FSWatcher | undefined;

  constructor(state: State) {
    super();
    this.#state = state;
  }

  override init(): void {
    super.init();
    this.onDestroy(() => this.#watcher?.close());
    // An empty path is passed on as it is, since `dirname` would make `.` of it, the working
    // directory.
    reaction(
      () => this.#state.path && dirname(this.#state.path),
      (folder) => this.#watch(folder),
      { fireImmediately: true },
    );
  }

  #watch(folder: string): void {
    this.#watcher?.close();
    this.#watcher = undefined;
    if (folder === EMPTY_PATH) return;
    const fail = (error: unknown) => logger.warn("File watcher failed", "desktop", { error, additional: { folder } });
    try {
      this.#watcher = watch(folder, (event, name) => {
        // A rename reports the old name too, but nothing is found there any more. Some platforms
        // give no name.
        if (event === "rename" && name) void this.#consider(join(folder, name));
      });
      // An `error` event that nobody listens to would be thrown.
      this.#watcher.on("error", fail);
    } catch (error) {
      fail(error);
    }
  }

  /** Takes over a path that has just appeared, if the document's file is there and no longer where it was. */
  async #consider(path: string): Promise<void> {
    const state = this.#state;
    const version = state.contents?.version;
    const status = await FileSystem.getStat(path, { bigint: true });
    if (!version || !status.ok || !FileSystem.isSameFile(status.payload, version)) return;
    // With a second hard link, the old path still exists and stays.
    if (await FileSystem.fileExists(state.path)) return;
    logger.info("File renamed detected", "desktop", { additional: { oldPath: state.path, path } });
    state.path = path;
  }
}
