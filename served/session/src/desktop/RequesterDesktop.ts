import { desktopService } from "@zorvy/editor-shared";
import type { SyncRequester } from "@zorvy/session-client";
import { logger } from "@zorvy/signals";

/** The only session of a local file. What it began with is the file, and nobody else adds to it. */
export const DESKTOP_SESSION = { sessionId: "desktop", lastBundleId: 0 };

/** Answers in the place of a session's server: the desktop application gets each bundle, and takes them all. */
export class RequesterDesktop implements SyncRequester {
  #lastBundleId = 0;

  async getSessions() {
    return [DESKTOP_SESSION];
  }

  async getTimelineHistory() {
    return [];
  }

  async bundles() {
    logger.warn("RequesterDesktop.bundles is not supported on desktop", "desktop");
    return [];
  }

  async send({ bundleId = this.#lastBundleId + 1, bundle, assetIndexes = [] }: Parameters<SyncRequester["send"]>[0]) {
    await desktopService.api.UpdateFile.ask({ bundleId, bundle, assetIndexes });
    this.#lastBundleId = bundleId;
    return { bundleId };
  }
}
