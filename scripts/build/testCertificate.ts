import { X509Certificate } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { dirname, resolve } from "node:path";
import { generate } from "selfsigned";

/** Tests and scripts run in the root of the project. */
const FILE = resolve("node_modules/.cache/testCertificate.pem");
const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * Creates a certificate with its key for local servers. Processes that are started afterwards trust it, through an
 * environment variable with the path of its file.
 */
export default async function trustTestServers(): Promise<void> {
  if (!isValid()) {
    const { private: key, cert } = await generate([{ name: "commonName", value: "localhost" }], {
      keyType: "ec",
      algorithm: "sha256",
      extensions: [
        {
          name: "subjectAltName",
          altNames: [
            { type: 2, value: "localhost" },
            { type: 7, ip: "127.0.0.1" },
          ],
        },
      ],
    });
    mkdirSync(dirname(FILE), { recursive: true });
    const draft = `${FILE}.${process.pid}`;
    writeFileSync(draft, key + cert, { mode: 0o600 });
    renameSync(draft, FILE);
  }
  process.env.NODE_EXTRA_CA_CERTS = FILE;
}

function isValid(): boolean {
  return existsSync(FILE) && Date.parse(new X509Certificate(readFileSync(FILE)).validTo) > Date.now() + DAY_MS;
}
