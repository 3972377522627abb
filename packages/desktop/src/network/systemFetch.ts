import { readFile } from "node:fs/promises";
import { createSecureContext, rootCertificates, type SecureContext } from "node:tls";
import { type Dispatcher, EnvHttpProxyAgent, fetch } from "undici";
import { findProxy } from "./findProxy.ts";

/** Where Linux systems keep the certificates that their programs trust, those of the user's organisation among them. */
const CERTIFICATES = [
  "/etc/ssl/certs/ca-certificates.crt",
  "/etc/pki/tls/certs/ca-bundle.crt",
  "/etc/ssl/ca-bundle.pem",
  "/etc/ssl/cert.pem",
];

let trusted: Promise<SecureContext> | undefined;
let current: { settings: string; agent: Dispatcher } | undefined;

/**
 * Asks a server as the system's own programs do, over the user's proxy and with the system's certificates. The `fetch` of
 * Node.js knows neither.
 */
export async function systemFetch(input: string | URL | Request, init?: RequestInit): Promise<Response> {
  const dispatcher = await findAgent();
  return (await fetch(input as string, { ...init, dispatcher } as never)) as unknown as Response;
}

/** The user may choose another proxy, or come to another network, while the application runs. */
async function findAgent(): Promise<Dispatcher> {
  const [proxy, secureContext] = await Promise.all([findProxy(), (trusted ??= trustSystem())]);
  const settings = JSON.stringify(proxy);
  if (current?.settings !== settings) {
    // The one before isn't closed: it would refuse who has just got it. Its connections end by themselves.
    const secure = { secureContext };
    current = {
      settings,
      agent: new EnvHttpProxyAgent({
        ...proxy,
        // Many proxies refuse tunnels to servers without encryption.
        proxyTunnel: false,
        connect: secure,
        requestTls: secure,
        proxyTls: secure,
      }),
    };
  }
  return current.agent;
}

async function trustSystem(): Promise<SecureContext> {
  const { SSL_CERT_FILE, NODE_EXTRA_CA_CERTS } = process.env;
  const read = (path: string) => readFile(path, "utf8").catch(() => "");
  const system = await Promise.all((SSL_CERT_FILE ? [SSL_CERT_FILE] : CERTIFICATES).map(read));
  const added = NODE_EXTRA_CA_CERTS ? await read(NODE_EXTRA_CA_CERTS) : "";
  return createSecureContext({ ca: [...rootCertificates, ...system, added].filter((text) => text) });
}
