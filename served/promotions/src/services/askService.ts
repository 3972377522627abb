import { assert } from "@zorvy/utils";

interface Question {
  method?: "POST" | "PUT" | "DELETE";
  /** Sent as JSON, also when the page closes now. */
  body?: unknown;
  signal?: AbortSignal;
}

const TIMEOUT_MS = 5000;

/**
 * Asks one of the services behind promotions. It knows the user by its own cookies, and isn't told what page this is.
 */
export async function askService(address: string, { method, body, signal }: Question = {}): Promise<Response> {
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
