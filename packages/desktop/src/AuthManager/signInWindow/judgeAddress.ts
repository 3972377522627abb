import type { AuthConfig } from "../../config/AuthConfig.ts";
import { isAt } from "../authorization/parseAuthorizationCallback.ts";
import { organisationProtocol, type SignOnProtocol } from "./organisationProtocol.ts";

/** What follows when a page of the account service leads to an address. */
export type AddressVerdict =
  | { kind: "allow" }
  /** The user has had enough. */
  | { kind: "cancel" }
  /** The service is done, and returns to the application. The address is secret. */
  | { kind: "callback"; url: string }
  /** The user's organisation signs them on, which belongs into their own browser. */
  | { kind: "external"; url: string; protocol: SignOnProtocol }
  | { kind: "failure"; failure: "navigation-blocked" };

/** Where the close button leads. Nothing is ever loaded from there. */
export const CLOSE_URL = "zorvy-desktop-auth://close/";

const LENGTH_LIMIT = 8192;

/**
 * Decides where the sign-in window may go. `isFirst` is for the page that it begins with, which must be the one to sign
 * in.
 */
export function judgeAddress(config: AuthConfig, address: string, { isFirst = false } = {}): AddressVerdict {
  const blocked = { kind: "failure", failure: "navigation-blocked" } as const;
  if (address.length > LENGTH_LIMIT || !URL.canParse(address)) return blocked;
  const url = new URL(address);
  if (!isFirst && url.href === CLOSE_URL) return { kind: "cancel" };
  if (isAt(url, config.redirectUri)) return { kind: "callback", url: address };
  if (url.protocol !== "https:" || url.username || url.password) return blocked;
  if (url.origin === originOf(config.oauthOrigin)) return { kind: "allow" };
  if (isFirst) return blocked;
  if (url.origin === originOf(config.idoraOrigin) || isSignOnService(config, url)) return { kind: "allow" };
  const protocol = organisationProtocol(url, originOf(config.idoraOrigin));
  return protocol ? { kind: "external", url: address, protocol } : blocked;
}

/** The account service prepares and ends an organisation's sign-on at origins of their own. */
function isSignOnService({ idoraOrigin, ssoOrigin }: AuthConfig, { origin, pathname }: URL): boolean {
  const ownOrigin = originOf(idoraOrigin).replace("://", "://sso.");
  return (origin === ownOrigin || origin === originOf(ssoOrigin)) && /^\/(prepare|sync)$/.test(pathname);
}

function originOf(address: string): string {
  return new URL(address).origin;
}
