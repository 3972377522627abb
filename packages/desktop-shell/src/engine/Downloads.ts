import { rmSync } from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { toError, unwrap } from "@zorvy/utils";
import { userFiles } from "../files/UserFiles.ts";
import type { DevtoolsSession } from "./DevtoolsConnection.ts";

export interface DownloadOwner {
  /** Returns the path for a page's file, or `null` to cancel the download. */
  choosePath(targetId: string, suggestedName: string): Promise<string | null>;
  onFailure(path: string, error: Error): void;
}

/**
 * Receives the files that pages offer for download, and moves each to the path that the user chooses when it is
 * complete.
 */
export class Downloads {
  readonly #browser: DevtoolsSession;
  readonly #folder: string;
  /** Resolves when a download has ended, by the browser's id for it. */
  readonly #arrived = new Map<string, (isWhole: boolean) => void>();

  /** `folder` is for incomplete files. Leftovers of earlier runs are deleted. */
  constructor(browser: DevtoolsSession, folder: string, owner: DownloadOwner) {
    this.#browser = browser;
    this.#folder = folder;
    rmSync(folder, { recursive: true, force: true });
    browser.on("Browser.downloadWillBegin", ({ guid, frameId, suggestedFilename }) => {
      const isWhole = new Promise<boolean>((resolve) => this.#arrived.set(guid, resolve));
      void owner.choosePath(frameId, suggestedFilename).then(async (path) => {
        if (!path) browser.tell("Browser.cancelDownload", { guid });
        const source = join(this.#folder, guid);
        try {
          if ((await isWhole) && path) unwrap(await userFiles.ask("place", source, path), (error) => error);
          else if (path) throw new Error("The download has broken off");
        } catch (error) {
          owner.onFailure(path!, toError(error));
        }
        await rm(source, { force: true });
      });
    });
    browser.on("Browser.downloadProgress", ({ guid, state }) => {
      if (state === "inProgress") return;
      this.#arrived.get(guid)?.(state === "completed");
      this.#arrived.delete(guid);
    });
  }

  /** Must be repeated for new windows, as the browser resets this with its last window. */
  enable(): Promise<void> {
    const behavior = { behavior: "allowAndName", downloadPath: this.#folder, eventsEnabled: true } as const;
    return this.#browser.ask("Browser.setDownloadBehavior", behavior);
  }
}
