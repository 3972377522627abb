import { assert } from "@zorvy/utils";
import { parseHttpsOrigin } from "../addresses/parseWebUrl.ts";
import { parseSmartServicesResponse, type SmartServicesData } from "./parseSmartServicesResponse.ts";

const PATH = "/zorvy/v1/smart-components/public/global-bar/init-data";
const TIMEOUT_MS = 3000;

/** The server and the user whose services are requested. */
export interface SmartServicesContext {
  readonly origin: string;
  readonly uid: string | number;
  /** The user's region. */
  readonly tld: string;
}

/** Requests the services of a user from a server, which identifies the user by its own cookies. */
export async function requestSmartServices(
  { origin, uid, tld }: SmartServicesContext,
  signal: AbortSignal,
): Promise<SmartServicesData> {
  assert(parseHttpsOrigin(origin), "Invalid smart services origin");
  const response = await fetch(origin + PATH, {
    method: "POST",
    mode: "cors",
    credentials: "include",
    headers: { "Content-Type": "application/json", "X-Request-ID": crypto.randomUUID() },
    body: JSON.stringify({ service: "Scrivo", uid, tld }),
    signal: AbortSignal.any([signal, AbortSignal.timeout(TIMEOUT_MS)]),
  });
  assert(response.ok, "Smart services request failed");
  return parseSmartServicesResponse(await response.json());
}
