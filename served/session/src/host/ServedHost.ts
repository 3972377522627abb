import type { ClientSettings, UserSettings } from "@zorvy/desktop-ipc";
import { DocumentHost, documentHost } from "@zorvy/editor-shared";
import { logger, service, when } from "@zorvy/signals";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { loadingStatistics } from "../statistics/LoadingStatistics.ts";
import { preloadForOffline } from "./preloadForOffline.ts";

/** The document host of all web pages that a server serves, both in an editing session and in the viewer. */
export abstract class ServedHost extends DocumentHost {
  override init(): void {
    super.init();
    service.instantiate(loadingStatistics);
    const ended = new AbortController();
    this.onDestroy(() => ended.abort());
    when(
      () => sessionAppStore.isDocumentLoaded,
      async () => {
        try {
          await preloadForOffline(() => this.loadFonts(), ended.signal);
        } catch (error) {
          if (this.active) logger.warn("Not everything could be loaded for later", "network", { error });
        }
      },
    );
  }

  /** Loads the fonts of parts of the document that haven't been shown yet. */
  protected async loadFonts(): Promise<void> {}

  /** Returns a copy of the document in its current state. */
  protected abstract copy(): Promise<DocumentCopy>;

  /** Uploads a copy of the document, and returns the address where the host page can download it. */
  abstract uploadCopy(): Promise<string>;

  // Settings are stored only by an editing session.

  override async getUserSettings(): Promise<UserSettings> {
    return {};
  }

  override async setUserSettings(_changes: Record<string, unknown>): Promise<void> {}

  override async getResourceSettings(): Promise<ClientSettings> {
    return {};
  }

  override async setResourceSettings(_changes: Record<string, unknown>): Promise<void> {}
}

export const servedHost = documentHost.as(ServedHost);
