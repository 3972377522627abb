import { createHash, X509Certificate } from "node:crypto";
import { readFileSync } from "node:fs";
import { wrapBrowser } from "./wrapBrowser.ts";

/**
 * Lets the windows of an application that starts from now on trust the servers of tests, and nobody else besides. They
 * find one of them by a name of its own, if it gets one.
 */
export function trustInWindows(named?: { readonly name: string; readonly port: number }): void {
  const certificate = new X509Certificate(readFileSync(process.env.NODE_EXTRA_CA_CERTS!));
  const key = certificate.publicKey.export({ type: "spki", format: "der" });
  const trust = `--ignore-certificate-errors-spki-list=${createHash("sha256").update(key).digest("base64")}`;
  wrapBrowser([trust], named && { "--host-resolver-rules": `MAP ${named.name}:443 127.0.0.1:${named.port},` });
}
