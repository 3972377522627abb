import { VError } from "@zorvy/utils";
import type { PushParameters } from "../routes/answers.ts";

/** One attempt to listen to a session. */
export interface PushSubscription extends PushParameters {
  sessionId?: string;
  /** How many attempts have failed before. */
  attempt?: number;
  /** After how many milliseconds without a word the page takes the connection for lost. */
  timeout?: number;
}

/** The address of the push channel. It holds a signature, so it must not get into a log. */
export function pushSubscribeUrl(subscription: PushSubscription, pageAddress = globalThis.location?.href): string {
  const { service, user, sign, ts, sessionId = "withoutSessionId", fetchHistory, attempt = 0, timeout } = subscription;
  const query = new URLSearchParams({ service, user, sign, ts, client: "web", session: sessionId });
  if (fetchHistory) query.set("fetch_history", `${user}:${service}:0:1`);
  query.set("x_request_attempt", String(attempt));
  if (timeout) query.set("x_request_timeout", String(timeout));
  return `${socketAddress(subscription.url ?? "", pageAddress)}/subscribe/websocket?${query}`;
}

function socketAddress(url: string, pageAddress: string | undefined): string {
  // An address that is none has to fail here: the error of a socket would quote the signature.
  const address = new URL(url, pageAddress).href;
  if (!/^(http|ws)s?:/.test(address)) throw new VError(`Unexpected url ${address}`);
  return address.replace(/^http/, "ws").replace(/\/$/, "");
}
