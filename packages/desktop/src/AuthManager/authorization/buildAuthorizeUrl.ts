/*
 * Builds the address that starts an authorisation code request with PKCE. The request is validated
 * before any of the address is put together, so a caller gets either a complete URL or a `VError`
 * that says which value is wrong.
 */
import { VError } from "@zorvy/utils";
import type { AuthConfig } from "../../config/AuthConfig.ts";

/** This installation, as the account service shows it in the user's list of devices. */
export interface SignInDevice {
  deviceId: string;
  deviceName: string;
}

export interface AuthorizeRequest extends SignInDevice {
  state: string;
  codeChallenge: string;
}

/** Returns the address of the sign-in page. Throws if the service would refuse the request. */
export function buildAuthorizeUrl(config: AuthConfig, request: AuthorizeRequest): URL {
  validateAuthorizeRequest(request);
  const { state, codeChallenge, deviceId, deviceName } = request;
  const url = new URL("/authorize", config.oauthOrigin);
  // Encodes every value, so the scopes `login:info` and `login:email` become
  // `login%3Ainfo+login%3Aemail`.
  url.search = new URLSearchParams({
    response_type: "code",
    client_id: config.clientId,
    device_id: deviceId,
    device_name: deviceName,
    redirect_uri: config.redirectUri,
    scope: config.scopes.join(" "),
    state,
    code_challenge: codeChallenge,
    code_challenge_method: "S256",
    origin: config.origin,
  }).toString();
  return url;
}

function validateAuthorizeRequest({ state, codeChallenge, deviceId, deviceName }: AuthorizeRequest): void {
  // 32 bytes are 256 bits, which at 6 bits per character take 43 base64url characters without
  // padding. Both a random state and a SHA-256 digest have this size.
  const isDigest = (text: string) => /^[\w-]{43}$/.test(text);
  if (!isDigest(state)) throw new VError("OAuth state must be a 32-byte base64url value");
  if (!isDigest(codeChallenge)) throw new VError("OAuth code challenge must be an S256 base64url value");
  if (!/^[ -~]{6,50}$/.test(deviceId)) {
    throw new VError("OAuth device ID must contain 6 to 50 printable ASCII characters");
  }
  // `length` counts UTF-16 units, so an emoji outside the basic plane uses up two of the 100.
  if (!deviceName || deviceName.length > 100) throw new VError("OAuth device name must contain 1 to 100 characters");
}
