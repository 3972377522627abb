/*
 * Sends two hits in parallel for one launch, sharing client id, page address and system data;
 * sendTallyoHit logs a failed delivery and resolves to false, so neither hit stops the other.
 */
import type { AnalyticsCounter } from "../config/ProductAddresses.ts";
import { NetworkSystem } from "../network/NetworkSystem.ts";
import type { MetricsIdentity } from "../SettingsManager/MetricsIdentity.ts";
import { systemInfo } from "../system/SystemInfoService.ts";
import { sendTallyoHit } from "./tallyoHit.ts";

const MAX_VERSION_LENGTH = 50;

/** Reports the application's version and the operating system, as a visit and as properties of the visitor. */
export async function reportLaunch(counter: AnalyticsCounter, identity: MetricsIdentity): Promise<void> {
  // Offline, this ends before a client id is requested, and nothing is kept to send later.
  if (!NetworkSystem.isOnline()) return;
  const [clientId, system] = await Promise.all([identity.getOrCreateClientId(), systemInfo.getInfo()]);
  const App = {
    Version: system.appVersion.slice(0, MAX_VERSION_LENGTH),
    OSFamily: system.osFamily,
    OSVersion: system.osVersion.slice(0, MAX_VERSION_LENGTH),
  };
  const params = { Desktop: { App } };
  const pageUrl = counter.launchPage;
  // Only the first hit counts as a page view, so a launch isn't counted twice.
  await Promise.all([
    sendTallyoHit(counter, { clientId, pageUrl, isPageView: true, params }),
    sendTallyoHit(counter, { clientId, pageUrl, isPageView: false, params: { __tqu: params } }),
  ]);
}
