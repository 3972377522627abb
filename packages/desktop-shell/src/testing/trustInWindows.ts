import { createHash, X509Certificate } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findBrowser, launcherFlags } from "../engine/findBrowser.ts";
import { temporaryFolder } from "./temporaryFolder.ts";

/** Lets the windows of an application that starts from now on trust the servers of tests, and nobody else besides. */
export function trustInWindows(): void {
  const certificate = new X509Certificate(readFileSync(process.env.NODE_EXTRA_CA_CERTS!));
  const key = certificate.publicKey.export({ type: "spki", format: "der" });
  const trust = `--ignore-certificate-errors-spki-list=${createHash("sha256").update(key).digest("base64")}`;
  const browser = findBrowser()!;
  const wrapper = join(temporaryFolder(), "browser");
  const words = [browser, ...launcherFlags(browser), trust].map((word) => `'${word}'`).join(" ");
  writeFileSync(wrapper, `#!/bin/sh\nexec ${words} "$@"\n`, { mode: 0o755 });
  process.env.ZORVY_BROWSER = wrapper;
}
