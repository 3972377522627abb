/*
 * Turns a renderer's event path into a nested object and sends it as a hit for the page that
 * matches the window's kind. Each window has its own transport, which remembers whether its page
 * view was already sent.
 */
import { DocumentKind } from "@zorvy/constants";
import type { WindowKind } from "../config/desktopConfig.ts";
import type { AnalyticsCounter } from "../config/ProductAddresses.ts";
import { NetworkSystem } from "../network/NetworkSystem.ts";
import type { MetricsIdentity } from "../SettingsManager/MetricsIdentity.ts";
import { sendTallyoHit } from "./tallyoHit.ts";

const PAGE_PATHS: Readonly<Record<WindowKind, string>> = {
  landing: "/desktop/hub",
  [DocumentKind.DOC]: "/desktop/document",
  [DocumentKind.XLS]: "/desktop/spreadsheet",
};
const MAX_SEGMENT_LENGTH = 256;

/** Sends the usage events of a window to the counter. The first one is its page view. */
export class TallyoTransport {
  readonly #counter: AnalyticsCounter;
  readonly #identity: MetricsIdentity;
  readonly #kind: WindowKind;
  #wasViewed = false;

  constructor(counter: AnalyticsCounter, identity: MetricsIdentity, kind: WindowKind) {
    this.#counter = counter;
    this.#identity = identity;
    this.#kind = kind;
  }

  /** Events that can't be sent are lost. */
  async send(segments: readonly string[], accountId: string | undefined): Promise<void> {
    if (!NetworkSystem.isOnline()) return;
    const isPageView = !this.#wasViewed;
    // Set before the first await, so that two events in quick succession can't both become the
    // page view. Events dropped offline return earlier and don't use it up.
    this.#wasViewed = true;
    const path = segments.map((segment) => segment.slice(0, MAX_SEGMENT_LENGTH));
    // Nests from the end: ["a", "b", "c"] becomes { a: { b: "c" } }, and a single segment stays a
    // plain string.
    const Desktop = path.slice(0, -1).reduceRight<unknown>((inner, name) => ({ [name]: inner }), path.at(-1));
    await sendTallyoHit(this.#counter, {
      clientId: await this.#identity.getOrCreateClientId(),
      isPageView,
      pageUrl: this.#counter.webOrigin + PAGE_PATHS[this.#kind],
      params: { Desktop, ...(accountId && { __tqu: { UserID: accountId } }) },
    });
  }
}
