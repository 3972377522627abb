/** What the account service has to say at the end of its pages. */
export type AuthorizationCallback =
  | { kind: "success"; code: string }
  | { kind: "oauth-error"; code: string; description?: string }
  | { kind: "invalid"; reason: CallbackFault };

export type CallbackFault =
  | "malformed-url"
  | "fragment-present"
  | "redirect-mismatch"
  | "unexpected-parameter"
  | "duplicate-parameter"
  | "missing-state"
  | "state-mismatch"
  | "ambiguous-response"
  | "missing-result";

const LENGTH_LIMIT = 8192;
const PARAMETERS = ["code", "state", "error", "error_description", "cid"];

/** Reads the address with which a browser returns. Any program may have made it up, so it must be just as expected. */
export function parseAuthorizationCallback(
  address: string,
  redirectUri: string,
  expectedState: string,
): AuthorizationCallback {
  const invalid = (reason: CallbackFault) => ({ kind: "invalid", reason }) as const;
  if (address.length > LENGTH_LIMIT || !URL.canParse(address)) return invalid("malformed-url");
  const url = new URL(address);
  if (url.hash) return invalid("fragment-present");
  if (!isAt(url, redirectUri)) return invalid("redirect-mismatch");
  const names = [...url.searchParams.keys()];
  if (names.some((name) => !PARAMETERS.includes(name))) return invalid("unexpected-parameter");
  if (new Set(names).size < names.length) return invalid("duplicate-parameter");
  const [code, state, error, description] = PARAMETERS.map((name) => url.searchParams.get(name));
  // Comes before all that the answer says: the answer to another request says nothing.
  if (!state) return invalid("missing-state");
  if (state !== expectedState) return invalid("state-mismatch");
  if (error === null ? description !== null : code !== null) return invalid("ambiguous-response");
  if (code) return { kind: "success", code };
  if (!error) return invalid("missing-result");
  return { kind: "oauth-error", code: error, description: description ?? undefined };
}

/** Whether an address is this one, whatever its query and fragment say. */
export function isAt(url: URL, address: string): boolean {
  const bare = new URL(url);
  bare.search = bare.hash = "";
  return bare.href === new URL(address).href;
}
