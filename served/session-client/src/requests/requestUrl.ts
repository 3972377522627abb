import { routes, type SessionRouteName } from "../routes/routes.ts";
import { describeRequest } from "./describeRequest.ts";
import type { SessionRequest } from "./SessionRequest.ts";

export function requestUrl({ path, query = {} }: SessionRequest, baseUrl: string | URL): URL {
  const url = new URL(path, baseUrl);
  for (const [name, value] of Object.entries(query)) {
    if (value !== undefined) url.searchParams.set(name, String(value));
  }
  return url;
}

/**
 * Returns the address of a route for use outside of the client: `sessionAddress("downloadSnapshotRecovery", path, {
 * uploadToken })`.
 */
export function sessionAddress(operation: SessionRouteName, ...args: readonly unknown[]): string {
  return requestUrl(describeRequest(routes.session[operation], args), location.origin).href;
}
