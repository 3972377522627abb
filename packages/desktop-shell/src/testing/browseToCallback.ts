import { unescapeXml } from "@zorvy/utils/testing";

/** More steps than any sign-in needs. */
const STEPS = 20;

/**
 * Acts like a user who signs in with another browser: follows the pages from `start`, which is a page of the test
 * account service or of its organisation, and returns the address that leads back to the application.
 */
export async function browseToCallback(start: string, login = "anna@example.org"): Promise<string> {
  const cookies = new Map<string, string>();
  let address = start;
  let form: URLSearchParams | undefined;
  for (let step = 0; step < STEPS; step++) {
    const response = await fetch(address, {
      method: form ? "POST" : "GET",
      body: form,
      headers: { Cookie: [...cookies].map((cookie) => cookie.join("=")).join("; "), Accept: "text/html" },
      redirect: "manual",
    });
    form = undefined;
    for (const cookie of response.headers.getSetCookie()) {
      const [, name, value] = /^([^=]+)=([^;]*)/.exec(cookie)!;
      cookies.set(name!, value!);
    }
    const page = await response.text();
    const next = response.headers.get("Location") ?? unescapeXml(/<a href="([^"]+)"/.exec(page)?.[1] ?? "");
    address = new URL(next, address).href;
    if (!address.startsWith("https:")) return address;
    if (!next) form = new URLSearchParams({ login, password: "secret" });
  }
  throw new Error(`The way ends at ${address}`);
}
