import type { ClientSettings, UserSettings } from "@zorvy/desktop-ipc";
import { DocumentHost, documentHost } from "@zorvy/editor-shared";
import { logger, service, when } from "@zorvy/signals";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { loadingStatistics } from "../statistics/LoadingStatistics.ts";
import { loadForLater } from "./loadForLater.ts";

/** What stands around a document that came from a server, whether it is edited there or only viewed. */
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
          await loadForLater(() => this.loadFonts(), ended.signal);
        } catch (error) {
          if (this.active) logger.warn("Not everything could be loaded for later", "network", { error });
        }
      },
    );
  }

  /** Loads the fonts of what the user hasn't come to yet. */
  protected async loadFonts(): Promise<void> {}

  /** The document as it is in this page. */
  protected abstract copy(): Promise<DocumentCopy>;

  /** Leaves that with the server, and returns the address where others can fetch it. */
  abstract uploadCopy(): Promise<string>;

  // Only an editing session keeps settings.

  override async getUserSettings(): Promise<UserSettings> {
    return {};
  }

  override async setUserSettings(_changes: Record<string, unknown>): Promise<void> {}

  override async getResourceSettings(): Promise<ClientSettings> {
    return {};
  }

  override async setResourceSettings(_changes: Record<string, unknown>): Promise<void> {}
}

/** The service `documentHost`, as it is in a page that a server serves. */
export const servedHost = documentHost.as(ServedHost);
