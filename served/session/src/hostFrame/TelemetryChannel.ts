import { Initable, service } from "@zorvy/signals";
import { expose } from "comlink";
import { appSettings } from "../settings/AppSettings.ts";
import { createWindowEndpoint } from "./createWindowEndpoint.ts";

/** The loading and performance measurements of the web page. They contain no data of the document. */
const telemetry = {
  getMeasurements: () =>
    [...performance.getEntriesByType("mark"), ...performance.getEntriesByType("measure")].map(
      ({ name, startTime, duration }) => ({ name, startTime, duration }),
    ),
};

/** Lets the embedding page read the telemetry of this web page. */
export class TelemetryChannel extends Initable {
  override init(): void {
    super.init();
    const origin = location.ancestorOrigins?.[0];
    if (!origin || !isTelemetryOrigin(origin, appSettings().telemetryDomains)) return;
    const ended = new AbortController();
    this.onDestroy(() => ended.abort());
    expose(telemetry, createWindowEndpoint(window.parent, origin, telemetry, { signal: ended.signal }));
  }
}

export const telemetryChannel = service(TelemetryChannel);

/** Whether an origin belongs to one of the domains or to a subdomain, under any of the listed top-level domains. */
export function isTelemetryOrigin(origin: string, domains: readonly string[] = []): boolean {
  const host = /^https:\/\/([^/:@]+)(?::\d+)?$/.exec(origin)?.[1];
  const domain = host && /(?:^|\.)([^.]+)\.(?:ru|com|com\.tr|by|kz|ua)$/.exec(host)?.[1];
  return domain !== undefined && domains.includes(domain);
}
