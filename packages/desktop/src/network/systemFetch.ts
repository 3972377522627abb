import { readFile } from "node:fs/promises";
import { createSecureContext, rootCertificates, type SecureContext } from "node:tls";
import { type Dispatcher, EnvHttpProxyAgent, fetch } from "undici";
import { findProxy } from "./findProxy.ts";
import { isPrivateHost, lookupPublicAddress } from "./nearbyAddresses.ts";

export interface FetchRestrictions {
  /** Whether to refuse connections to this machine and private networks, even after a redirect. */
  isPublicOnly?: boolean;
}

/** The files in which Linux systems store trusted certificates, including those of the user's organisation. */
const CERTIFICATES = [
  "/etc/ssl/certs/ca-certificates.crt",
  "/etc/pki/tls/certs/ca-bundle.crt",
  "/etc/ssl/ca-bundle.pem",
  "/etc/ssl/cert.pem",
];

let trusted: Promise<SecureContext> | undefined;
let current: { settings: string; agent: Dispatcher; farAgent: Dispatcher } | undefined;

/** Sends a request with the user's proxy and the system's certificates. The `fetch` of Node.js supports neither. */
export async function systemFetch(
  input: string | URL | Request,
  { isPublicOnly, ...init }: RequestInit & FetchRestrictions = {},
): Promise<Response> {
  const { agent, farAgent } = await findAgents();
  const dispatcher = isPublicOnly ? farAgent : agent;
  return (await fetch(input as string, { ...init, dispatcher } as never)) as unknown as Response;
}

/** The proxy and the network may change while the application runs. */
async function findAgents(): Promise<NonNullable<typeof current>> {
  const [proxy, secureContext] = await Promise.all([findProxy(), (trusted ??= trustSystem())]);
  const settings = JSON.stringify(proxy);
  if (current?.settings !== settings) {
    // The previous agent isn't closed, because requests that have just got it would fail. Its connections time out by
    // themselves.
    const secure = { secureContext };
    const options = {
      ...proxy,
      // Many proxies refuse tunnels to unencrypted servers.
      proxyTunnel: false,
      requestTls: secure,
      proxyTls: secure,
    };
    const farAgent = new EnvHttpProxyAgent({ ...options, connect: { ...secure, lookup: lookupPublicAddress } });
    current = {
      settings,
      agent: new EnvHttpProxyAgent({ ...options, connect: secure }),
      farAgent: farAgent.compose((dispatch) => (request, handler) => {
        const { hostname } = new URL(`${request.origin}`);
        if (isPrivateHost(hostname)) throw new Error("The address is nearby");
        return dispatch(request, handler);
      }),
    };
  }
  return current;
}

async function trustSystem(): Promise<SecureContext> {
  const { SSL_CERT_FILE, NODE_EXTRA_CA_CERTS } = process.env;
  const read = (path: string) => readFile(path, "utf8").catch(() => "");
  const system = await Promise.all((SSL_CERT_FILE ? [SSL_CERT_FILE] : CERTIFICATES).map(read));
  const added = NODE_EXTRA_CA_CERTS ? await read(NODE_EXTRA_CA_CERTS) : "";
  return createSecureContext({ ca: [...rootCertificates, ...system, added].filter((text) => text) });
}
