/** The result that the account service passes in its redirect. */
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

/** Parses the address that a browser returns with. Any program can forge one, so it is checked strictly. */
export function parseAuthorizationCallback(
  address: string,
  redirectUri: string,
  expectedState: string,
): AuthorizationCallback {
  const invalid = (reason: CallbackFault) => ({ kind: "invalid", reason }) as const;
  if (address.length > LENGTH_LIMIT || !URL.canParse(address)) return invalid("malformed-url");
  const url = new URL(address);
  if (url.hash) return invalid("fragment-present");
  if (!isSameAddress(url, redirectUri)) return invalid("redirect-mismatch");
  const names = [...url.searchParams.keys()];
  if (names.some((name) => !PARAMETERS.includes(name))) return invalid("unexpected-parameter");
  if (new Set(names).size < names.length) return invalid("duplicate-parameter");
  const [code, state, error, description] = PARAMETERS.map((name) => url.searchParams.get(name));
  // Checked first: a response to another request must not have any effect.
  if (!state) return invalid("missing-state");
  if (state !== expectedState) return invalid("state-mismatch");
  if (error === null ? description !== null : code !== null) return invalid("ambiguous-response");
  if (code) return { kind: "success", code };
  if (!error) return invalid("missing-result");
  return { kind: "oauth-error", code: error, description: description ?? undefined };
}

/** Whether `url` equals `address`, apart from query and fragment. */
export function isSameAddress(url: URL, address: string): boolean {
  const bare = new URL(url);
  bare.search = bare.hash = "";
  return bare.href === new URL(address).href;
}
