import { createSessionApiClient, type SessionApiClient, sessionClientOptions } from "@zorvy/session-client";

/** Replaced by the build. Undefined in tests. */
declare const BUILD_VERSION: string;
export const applicationVersion = typeof BUILD_VERSION === "undefined" ? "test" : BUILD_VERSION;

/** Creates a client for the server of this web page. Each request includes the version of the application. */
export function createPageClient(options: Parameters<typeof sessionClientOptions>[0] = {}): SessionApiClient {
  const headersProvider = () => ({ "x-application-version": applicationVersion });
  return createSessionApiClient(sessionClientOptions({ headersProvider, ...options }));
}
