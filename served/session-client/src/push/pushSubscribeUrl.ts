import { VError } from "@zorvy/utils";
import type { PushParameters } from "../routes/responses.ts";

/** The parameters of a connection attempt. */
export interface PushSubscription extends PushParameters {
  sessionId?: string;
  /** The number of failed attempts before this one. */
  attempt?: number;
  /** After how many milliseconds of silence the web page treats the connection as lost. */
  timeout?: number;
}

/** Returns the address of the push channel. It contains a signature, so it must not be logged. */
export function pushSubscribeUrl(subscription: PushSubscription, pageAddress = globalThis.location?.href): string {
  const { service, user, sign, ts, sessionId = "withoutSessionId", fetchHistory, attempt = 0, timeout } = subscription;
  const query = new URLSearchParams({ service, user, sign, ts, client: "web", session: sessionId });
  if (fetchHistory) query.set("fetch_history", `${user}:${service}:0:1`);
  query.set("x_request_attempt", String(attempt));
  if (timeout) query.set("x_request_timeout", String(timeout));
  return `${socketAddress(subscription.url ?? "", pageAddress)}/subscribe/websocket?${query}`;
}

function socketAddress(url: string, pageAddress: string | undefined): string {
  // An invalid address has to fail here, because the error of a `WebSocket` would contain the signature.
  const address = new URL(url, pageAddress).href;
  if (!/^(http|ws)s?:/.test(address)) throw new VError(`Unexpected url ${address}`);
  return address.replace(/^http/, "ws").replace(/\/$/, "");
}
