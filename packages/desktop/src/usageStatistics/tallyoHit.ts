import { randomInt } from "node:crypto";
import { logger } from "@zorvy/signals";
import { combineAbortSignals, isCodedError } from "@zorvy/utils";
import type { AnalyticsCounter } from "../config/ProductAddresses.ts";
import { NetworkSystem } from "../network/NetworkSystem.ts";

/** An event for the counter. */
export interface TallyoHit {
  /** The id of the installation in statistics. */
  clientId: string;
  isPageView: boolean;
  /** The address of the page that the event is counted for. */
  pageUrl: string;
  params: object;
}

const TIME_LIMIT_MS = 10_000;
const MAX_PAGE_URL_LENGTH = 1024;

/** Returns the address whose request reports the event. */
export function buildTallyoHit(
  { origin, id }: AnalyticsCounter,
  { clientId, isPageView, pageUrl, params }: TallyoHit,
): string {
  const random = () => randomInt(2 ** 30);
  const seconds = Math.round(Date.now() / 1000);
  const query = {
    "browser-info": `ar:1:${isPageView ? "pv:1:" : ""}pa:1:u:${clientId}:rn:${random()}:et:${seconds}:st:${seconds}`,
    rn: random(),
    "page-url": pageUrl.slice(0, MAX_PAGE_URL_LENGTH),
    "site-info": JSON.stringify(params),
  };
  const pairs = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return `${origin}/watch/${id}?${pairs.join("&")}`;
}

/** Returns whether the counter has received the event. Never rejects. */
export async function sendTallyoHit(counter: AnalyticsCounter, hit: TallyoHit, stop?: AbortSignal): Promise<boolean> {
  const limit = AbortSignal.timeout(TIME_LIMIT_MS);
  let reason: string;
  try {
    const response = await NetworkSystem.fetch(buildTallyoHit(counter, hit), {
      signal: combineAbortSignals(stop, limit),
    });
    response.body?.cancel().catch(() => {});
    if (response.ok) return true;
    reason = `status ${response.status}`;
  } catch (error) {
    reason = limit.aborted || stop?.aborted ? "timeout" : nameOf(error);
  }
  logger.warn("Failed to deliver a tallyo hit", "desktop", { additional: { pageUrl: hit.pageUrl, reason } });
  return false;
}

/** The message isn't logged, because it may contain the address with the user's ids. */
function nameOf(error: unknown): string {
  if (!(error instanceof Error)) return "unknown";
  return isCodedError(error.cause) ? String(error.cause.code) : error.name;
}
