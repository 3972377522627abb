import { readFile } from "node:fs/promises";
import { createSecureContext, rootCertificates, type SecureContext } from "node:tls";
import { type Dispatcher, EnvHttpProxyAgent, fetch } from "undici";
import { findProxy } from "./findProxy.ts";
import { findFarAway, isNearby } from "./nearbyAddresses.ts";

export interface Reach {
  /** Whether neither this machine nor those nearby may answer, wherever a server sends the request on to. */
  isFarAway?: boolean;
}

/** Where Linux systems keep the certificates that their programs trust, those of the user's organisation among them. */
const CERTIFICATES = [
  "/etc/ssl/certs/ca-certificates.crt",
  "/etc/pki/tls/certs/ca-bundle.crt",
  "/etc/ssl/ca-bundle.pem",
  "/etc/ssl/cert.pem",
];

let trusted: Promise<SecureContext> | undefined;
let current: { settings: string; agent: Dispatcher; farAgent: Dispatcher } | undefined;

/**
 * Asks a server as the system's own programs do, over the user's proxy and with the system's certificates. The `fetch`
 * of Node.js knows neither.
 */
export async function systemFetch(
  input: string | URL | Request,
  { isFarAway, ...init }: RequestInit & Reach = {},
): Promise<Response> {
  const { agent, farAgent } = await findAgents();
  const dispatcher = isFarAway ? farAgent : agent;
  return (await fetch(input as string, { ...init, dispatcher } as never)) as unknown as Response;
}

/** The user may choose another proxy, or come to another network, while the application runs. */
async function findAgents(): Promise<NonNullable<typeof current>> {
  const [proxy, secureContext] = await Promise.all([findProxy(), (trusted ??= trustSystem())]);
  const settings = JSON.stringify(proxy);
  if (current?.settings !== settings) {
    // The one before isn't closed: it would refuse who has just got it. Its connections end by themselves.
    const secure = { secureContext };
    const options = {
      ...proxy,
      // Many proxies refuse tunnels to servers without encryption.
      proxyTunnel: false,
      requestTls: secure,
      proxyTls: secure,
    };
    const farAgent = new EnvHttpProxyAgent({ ...options, connect: { ...secure, lookup: findFarAway } });
    current = {
      settings,
      agent: new EnvHttpProxyAgent({ ...options, connect: secure }),
      farAgent: farAgent.compose((dispatch) => (request, handler) => {
        const { hostname } = new URL(`${request.origin}`);
        if (isNearby(hostname)) throw new Error("The address is nearby");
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
