/*
 * Registers the service worker once the page is online and the server's settings allow it, and
 * unregisters it along with its caches when they forbid it. The two paths wait independently:
 * `#start` installs the worker, sends it the URLs that the page has already fetched and listens
 * for its report on missing files, while `#remove` stops the workers first and deletes the site's
 * caches afterwards. Both use the same site path, which the worker reads from its scope to name
 * its caches.
 */
import { Initable, logger, service, when } from "@zorvy/signals";
import { isPlainObject } from "@zorvy/utils";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { appSettings } from "../settings/AppSettings.ts";
import { applicationVersion } from "../settings/createPageClient.ts";
import { swKillSwitch } from "./swKillSwitch.ts";
import workerUrl from "./worker.ts?worker&url";
import { cacheIdOf, type WarmupReport, type WorkerCommand } from "./workerMessages.ts";

/**
 * Installs a service worker, so that this web page can be reloaded offline. Removes it if the server's settings say so.
 */
export class StaticServiceWorker extends Initable {
  /** The folder that contains all web pages. */
  readonly #site = new URL("../", appSettings().baseUrl);

  override init(): void {
    super.init();
    const container = serviceWorkerContainer();
    if (!container) return;
    // Wait until the document has loaded, because its requests are more urgent.
    when(
      () => sessionAppStore.lifecyclePhase === "online" && swKillSwitch.channel === "loaded" && !swKillSwitch.killed,
      () => void this.#start(container),
    );
    when(
      () => swKillSwitch.killed,
      () => void this.#remove(container),
    );
  }

  async #start(container: ServiceWorkerContainer): Promise<void> {
    const report = ({ data }: MessageEvent) => {
      if (!isWarmupReport(data)) return;
      // The worker counts missing files under the page's entry name: `{ "edit.html": 2 }` leads to
      // the warning, `{ "edit.html": 0 }` to the mark.
      const isComplete = Object.values(data.missingRequired).every((count) => count === 0);
      if (isComplete) performance.mark("zorvy:reloadableOffline");
      else log("warn", "Static service worker lacks some files", data.missingRequired);
    };
    container.addEventListener("message", report);
    this.onDestroy(() => container.removeEventListener("message", report));
    try {
      await container.register(workerUrl, { scope: this.#site.pathname });
      const { active } = await container.ready;
      // Requests made before the worker took control never reached its fetch handler, so the page
      // names them here. The worker keeps just those in its own build folder and skips what is
      // already cached.
      const files = performance.getEntriesByType("resource").map(({ name }) => name);
      notifyWorker(active, { type: "zorvy-sw:warmup", files });
    } catch (error) {
      log("warn", "Static service worker can't start", { message: String(error) });
    }
  }

  async #remove(container: ServiceWorkerContainer): Promise<void> {
    const count = await unregisterStaticWorkers(container, this.#site.pathname);
    // Cache storage is shared by the whole origin, so the name must match the site's path: with
    // `/office/`, `zorvy-static /office/ 1f` goes and `zorvy-static /other/ 1f` stays.
    const names = (await caches.keys()).filter((name) => cacheIdOf(name, this.#site.pathname) !== undefined);
    await Promise.all(names.map((name) => caches.delete(name)));
    log("info", "Static service worker is removed", { count });
  }
}

export const staticServiceWorker = service(StaticServiceWorker);

/** Some browsers throw when this property is read, for example in a private window. */
function serviceWorkerContainer(): ServiceWorkerContainer | undefined {
  try {
    return navigator.serviceWorker;
  } catch (error) {
    log("warn", "Static service worker is unavailable", { message: String(error) });
    return undefined;
  }
}

/** Returns the number of removed service workers. */
export async function unregisterStaticWorkers(container: ServiceWorkerContainer, path: string): Promise<number> {
  const site = new URL(path, location.origin).href;
  const registrations = (await container.getRegistrations()).filter(({ scope }) => scope.startsWith(site));
  for (const { installing, waiting, active } of registrations) {
    // An unregistered worker can go on serving pages that are still open, so each is also told to
    // stop handling requests. A registration may have empty slots, which `notifyWorker` skips.
    for (const worker of [installing, waiting, active]) notifyWorker(worker, { type: "zorvy-sw:stop" });
  }
  await Promise.all(registrations.map((registration) => registration.unregister()));
  return registrations.length;
}

function notifyWorker(worker: ServiceWorker | null, command: WorkerCommand): void {
  worker?.postMessage(command);
}

function isWarmupReport(data: unknown): data is WarmupReport {
  // `Object` turns null and undefined into an empty object, so destructuring a foreign message
  // can't throw.
  const { type, missingRequired } = Object(data) as Partial<WarmupReport>;
  return type === "zorvy-sw:warmup-done" && isPlainObject(missingRequired);
}

function log(level: "info" | "warn", message: string, details: object): void {
  const { channel, killed } = swKillSwitch;
  const swMode = killed ? "kill" : channel;
  const additional = { service: "StaticServiceWorker", swMode, appVersion: applicationVersion, ...details };
  logger[level](message, "service", { additional });
}
