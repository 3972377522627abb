import { rmSync } from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { toError, unwrap } from "@zorvy/utils";
import { userFiles } from "../files/UserFiles.ts";
import type { DevtoolsSession } from "./DevtoolsConnection.ts";

export interface DownloadOwner {
  /** Returns where a page's file shall go, or null when the user doesn't want it. */
  choosePath(targetId: string, suggestedName: string): Promise<string | null>;
  onFailure(path: string, error: Error): void;
}

/** Receives the files that pages offer, and puts each where the user wants it once it is whole. */
export class Downloads {
  readonly #browser: DevtoolsSession;
  readonly #folder: string;
  /** By the names under which the browser keeps them. */
  readonly #arrived = new Map<string, (isWhole: boolean) => void>();

  /** `folder` holds the files while they arrive. What an earlier run left there goes. */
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

  /** The browser forgets this with its last window. */
  enable(): Promise<void> {
    const behavior = { behavior: "allowAndName", downloadPath: this.#folder, eventsEnabled: true } as const;
    return this.#browser.ask("Browser.setDownloadBehavior", behavior);
  }
}
