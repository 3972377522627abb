import { createHash, X509Certificate } from "node:crypto";
import { readFileSync } from "node:fs";
import { addBrowserFlags } from "./addBrowserFlags.ts";

/**
 * Makes the windows of applications that are started from now on trust the test servers, and no others. `named` adds a
 * host name for one of them.
 */
export function trustTestServers(named?: { readonly name: string; readonly port: number }): void {
  const certificate = new X509Certificate(readFileSync(process.env.NODE_EXTRA_CA_CERTS!));
  const key = certificate.publicKey.export({ type: "spki", format: "der" });
  const trust = `--ignore-certificate-errors-spki-list=${createHash("sha256").update(key).digest("base64")}`;
  addBrowserFlags([trust], named && { "--host-resolver-rules": `MAP ${named.name}:443 127.0.0.1:${named.port},` });
}
