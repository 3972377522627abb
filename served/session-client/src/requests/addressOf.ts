import { routes } from "../routes/routes.ts";
import { describeRequest } from "./describeRequest.ts";
import type { SessionRequest } from "./SessionRequest.ts";

export function addressOf({ path, query = {} }: SessionRequest, baseUrl: string | URL): URL {
  const url = new URL(path, baseUrl);
  for (const [name, value] of Object.entries(query)) {
    if (value !== undefined) url.searchParams.set(name, String(value));
  }
  return url;
}

/** Where a page's host gets it a place in the session of another document. */
export function switchAddress(resourceType: string | undefined): string {
  return addressOf(describeRequest(routes.session.switchAuthenticate, [{ type: resourceType }]), location.origin).href;
}

/** Where others find what a page has saved of its document. */
export function recoveryCopyAddress(requestPath: string, uploadToken: string): string {
  const request = describeRequest(routes.session.downloadSnapshotRecovery, [requestPath, { uploadToken }]);
  return addressOf(request, location.origin).href;
}
