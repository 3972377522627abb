import { Initable, observable, service } from "@zorvy/signals";
import { appSettings } from "./AppSettings.ts";
import { createPageClient } from "./createPageClient.ts";
import { parseStaticSettings, type StaticSettings } from "./parseStaticSettings.ts";

const POLL_INTERVAL = 120_000;
const POLL_TIMEOUT = 10_000;

/** What the server sets for all its pages: first as the page came with it, and then as it is now. */
export class StaticSettingsStore extends Initable {
  @observable.ref accessor values: StaticSettings = parseStaticSettings(appSettings().staticSettings) ?? {};
  /** The server itself has answered, so that what it doesn't say is meant. */
  @observable.ref accessor isLoaded = false;
  readonly #client = createPageClient();

  override init(): void {
    super.init();
    if (appSettings().profile === "standalone") return;
    void this.#poll();
    const timer = setInterval(() => void this.#poll(), POLL_INTERVAL);
    this.onDestroy(() => clearInterval(timer));
  }

  /** The settings stay as they are when this fails. */
  async #poll(): Promise<void> {
    try {
      const signal = AbortSignal.timeout(POLL_TIMEOUT);
      const values = parseStaticSettings(await this.#client.session.getStaticSettings({ signal }));
      if (!values || this.destroyed) return;
      this.values = values;
      this.isLoaded = true;
    } catch {
      // It is only a matter of two minutes.
    }
  }
}

export const staticSettingsStore = service(StaticSettingsStore);
