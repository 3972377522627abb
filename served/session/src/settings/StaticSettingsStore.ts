import { Initable, observable, service } from "@zorvy/signals";
import { appSettings } from "./AppSettings.ts";
import { createPageClient } from "./createPageClient.ts";
import { parseStaticSettings, type StaticSettings } from "./parseStaticSettings.ts";

const POLL_INTERVAL = 120_000;
const POLL_TIMEOUT = 10_000;

/**
 * The settings of the server for all its web pages: initially those that were sent with the web page, then the current
 * ones.
 */
export class StaticSettingsStore extends Initable {
  @observable.ref accessor values: StaticSettings = parseStaticSettings(appSettings().staticSettings) ?? {};
  /** Whether the server has sent its current settings. Until then, a missing setting may still be set. */
  @observable.ref accessor isLoaded = false;
  readonly #client = createPageClient();

  override init(): void {
    super.init();
    if (appSettings().profile === "standalone") return;
    void this.#poll();
    const timer = setInterval(() => void this.#poll(), POLL_INTERVAL);
    this.onDestroy(() => clearInterval(timer));
  }

  /** Keeps the previous settings if the request fails. */
  async #poll(): Promise<void> {
    try {
      const signal = AbortSignal.timeout(POLL_TIMEOUT);
      const values = parseStaticSettings(await this.#client.session.getStaticSettings({ signal }));
      if (!values || this.destroyed) return;
      this.values = values;
      this.isLoaded = true;
    } catch {
      // The next poll is in two minutes.
    }
  }
}

export const staticSettingsStore = service(StaticSettingsStore);
