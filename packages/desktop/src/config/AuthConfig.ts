import { VError } from "@zorvy/utils";

/** How users sign in to the product's account service. */
export interface AuthConfig {
  clientId: string;
  oauthOrigin: string;
  idoraOrigin: string;
  userInfoOrigin: string;
  cloudApiOrigin: string;
  /** The origin of the users' pictures. */
  avatarOrigin: string;
  /** The origin for organisations' sign-on, besides the "sso." host of the account service. */
  ssoOrigin: string;
  /** Additional hosts that the service's pages load resources from: "static.example.org", "*.example.net". */
  pageHosts?: readonly string[];
  /** The address of the application's own URL scheme that the browser returns to. */
  redirectUri: string;
  /** The account service's name for this product. */
  origin: string;
  scopes: readonly string[];
  environment: "production" | "testing";
}

const ORIGINS = [
  "oauthOrigin",
  "idoraOrigin",
  "userInfoOrigin",
  "cloudApiOrigin",
  "avatarOrigin",
  "ssoOrigin",
] as const;

/** Returns the hosts of the account service's pages. Windows can't load any others. */
export function pageHostsOf({ oauthOrigin, idoraOrigin, ssoOrigin, pageHosts = [] }: AuthConfig): string[] {
  const [oauth, idora, sso] = [oauthOrigin, idoraOrigin, ssoOrigin].map((origin) => new URL(origin).hostname);
  return [oauth!, idora!, `sso.${idora}`, sso!, ...pageHosts];
}

/** Throws if signing in couldn't work, or would send secrets over an unencrypted connection. */
export function validateAuthConfig(config: AuthConfig): void {
  if (!isNormalized(config.clientId)) fail("Desktop auth client ID must be a non-empty normalized string");
  for (const field of ORIGINS) {
    validateOrigin(field, config[field], field === "cloudApiOrigin" && config.environment === "testing");
  }
  const wrongHost = config.pageHosts?.find((host) => !/^[\w.*-]+$/.test(host));
  if (wrongHost !== undefined) fail("Desktop auth page host is not a host name", { host: wrongHost });
  validateRedirectUri(config.redirectUri);
  if (!isNormalized(config.origin)) fail("Desktop auth product origin must be a non-empty normalized string");
  const { scopes, environment } = config;
  if (!scopes.length || new Set(scopes).size < scopes.length || !scopes.every((scope) => /^\S+$/.test(scope))) {
    fail("Desktop auth scopes must be non-empty, unique, and whitespace-free");
  }
  if (environment !== "production" && environment !== "testing") {
    fail("Desktop auth environment is unsupported", { environment });
  }
}

function validateOrigin(field: string, origin: string, mayBeOpen: boolean): void {
  if (!URL.canParse(origin)) fail("Desktop auth origin is not a valid URL", { field, origin });
  const parsed = new URL(origin);
  const isAllowed = parsed.protocol === "https:" || (mayBeOpen && parsed.protocol === "http:");
  if (isAllowed && parsed.origin === origin.replace(/\/+$/, "")) return;
  const message = mayBeOpen
    ? "Desktop testing Cloud API origin must be a bare HTTP or HTTPS origin"
    : "Desktop auth origin must be a bare HTTPS origin";
  fail(message, { field, origin });
}

function validateRedirectUri(redirectUri: string): void {
  if (!URL.canParse(redirectUri)) fail("Desktop auth redirect URI is not a valid URL", { redirectUri });
  const { protocol, username, password, search, hash } = new URL(redirectUri);
  if (/^https?:$/.test(protocol) || username || password || search || hash) {
    fail("Desktop auth redirect URI must be a custom URI without credentials, query, or fragment", { redirectUri });
  }
}

function isNormalized(text: string): boolean {
  return text !== "" && text === text.trim();
}

function fail(message: string, additional?: Record<string, unknown>): never {
  throw new VError(message, { additional });
}
