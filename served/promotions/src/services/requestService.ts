import { assert } from "@zorvy/utils";

interface Question {
  method?: "POST" | "PUT" | "DELETE";
  /** Sent as JSON, even if the web page is closed. */
  body?: unknown;
  signal?: AbortSignal;
}

const TIMEOUT_MS = 5000;

/**
 * Sends a request to one of the services for promotions. They identify the user by their own cookies, and aren't told
 * the address of the web page.
 */
export async function requestService(address: string, { method, body, signal }: Question = {}): Promise<Response> {
  const timeout = AbortSignal.timeout(TIMEOUT_MS);
  const response = await fetch(address, {
    method: method ?? "GET",
    credentials: "include",
    referrerPolicy: "no-referrer",
    ...(body !== undefined && {
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(body),
      keepalive: true,
    }),
    signal: signal ? AbortSignal.any([signal, timeout]) : timeout,
  });
  assert(response.ok, `The service has answered with ${response.status}`);
  return response;
}
