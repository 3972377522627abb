import { createSessionApiClient, type SessionApiClient, sessionClientOptions } from "@zorvy/session-client";

/** The build puts its own value here. Tests aren't built. */
declare const BUILD_VERSION: string;
export const applicationVersion = typeof BUILD_VERSION === "undefined" ? "test" : BUILD_VERSION;

/** Makes a client of the page's own server, which learns from each request which version of the application asks. */
export function createPageClient(options: Parameters<typeof sessionClientOptions>[0] = {}): SessionApiClient {
  const headersProvider = () => ({ "x-application-version": applicationVersion });
  return createSessionApiClient(sessionClientOptions({ headersProvider, ...options }));
}
