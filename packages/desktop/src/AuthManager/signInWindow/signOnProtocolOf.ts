export type SignOnProtocol = "saml" | "oidc";

/** The parameters in which an organisation's page stores the return address, and the path that each must have. */
const WAYS_BACK = {
  RelayState: { protocol: "saml", path: "/auth/sso/commit" },
  retpath: { protocol: "oidc", path: "/auth/sso/oidc_commit" },
} as const;

/**
 * Returns the protocol with which an organisation signs its members on, or `undefined` if the address isn't such a page
 * that returns to the account service.
 */
export function signOnProtocolOf(
  { protocol, username, password, searchParams }: URL,
  accountOrigin: string,
): SignOnProtocol | undefined {
  if (protocol !== "https:" || username || password) return;
  const ways = [...searchParams].filter(([name]) => Object.hasOwn(WAYS_BACK, name));
  if (ways.length !== 1) return;
  const [name, address] = ways[0] as [keyof typeof WAYS_BACK, string];
  if (!URL.canParse(address)) return;
  const back = new URL(address);
  if (back.origin !== accountOrigin || back.username || back.password || back.hash) return;
  return back.pathname === WAYS_BACK[name].path ? WAYS_BACK[name].protocol : undefined;
}
