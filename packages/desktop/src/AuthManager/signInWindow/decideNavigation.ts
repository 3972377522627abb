import type { AuthConfig } from "../../config/AuthConfig.ts";
import { isSameAddress } from "../authorization/parseAuthorizationCallback.ts";
import { type SignOnProtocol, signOnProtocolOf } from "./signOnProtocolOf.ts";

/** What happens if a page of the account service navigates to an address. */
export type NavigationDecision =
  | { kind: "allow" }
  /** The user pressed the close button. */
  | { kind: "cancel" }
  /** The sign-in is complete, and the service redirects to the application. The address is secret. */
  | { kind: "callback"; url: string }
  /** The user signs in through their organisation, which must happen in their own browser. */
  | { kind: "external"; url: string; protocol: SignOnProtocol }
  | { kind: "failure"; failure: "navigation-blocked" };

/** The address of the close button. It is never loaded. */
export const CLOSE_URL = "zorvy-desktop-auth://close/";

const LENGTH_LIMIT = 8192;

/**
 * Decides whether the sign-in window may load an address. `isFirst` is for its first page, which must be the sign-in
 * page.
 */
export function decideNavigation(config: AuthConfig, address: string, { isFirst = false } = {}): NavigationDecision {
  const blocked = { kind: "failure", failure: "navigation-blocked" } as const;
  if (address.length > LENGTH_LIMIT || !URL.canParse(address)) return blocked;
  const url = new URL(address);
  if (!isFirst && url.href === CLOSE_URL) return { kind: "cancel" };
  if (isSameAddress(url, config.redirectUri)) return { kind: "callback", url: address };
  if (url.protocol !== "https:" || url.username || url.password) return blocked;
  if (url.origin === originOf(config.oauthOrigin)) return { kind: "allow" };
  if (isFirst) return blocked;
  if (url.origin === originOf(config.idoraOrigin) || isSignOnService(config, url)) return { kind: "allow" };
  const protocol = signOnProtocolOf(url, originOf(config.idoraOrigin));
  return protocol ? { kind: "external", url: address, protocol } : blocked;
}

/** The account service uses separate origins to start and end an organisation's sign-on. */
function isSignOnService({ idoraOrigin, ssoOrigin }: AuthConfig, { origin, pathname }: URL): boolean {
  const ownOrigin = originOf(idoraOrigin).replace("://", "://sso.");
  return (origin === ownOrigin || origin === originOf(ssoOrigin)) && /^\/(prepare|sync)$/.test(pathname);
}

function originOf(address: string): string {
  return new URL(address).origin;
}
