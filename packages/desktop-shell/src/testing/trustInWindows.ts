import { createHash, X509Certificate } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findBrowser, launcherFlags } from "../engine/findBrowser.ts";
import { temporaryFolder } from "./temporaryFolder.ts";

/**
 * Lets the windows of an application that starts from now on trust the servers of tests, and nobody else besides. They find
 * one of them by a name of its own, if it gets one.
 */
export function trustInWindows(named?: { readonly name: string; readonly port: number }): void {
  const certificate = new X509Certificate(readFileSync(process.env.NODE_EXTRA_CA_CERTS!));
  const key = certificate.publicKey.export({ type: "spki", format: "der" });
  const trust = `--ignore-certificate-errors-spki-list=${createHash("sha256").update(key).digest("base64")}`;
  const browser = findBrowser()!;
  const wrapper = join(temporaryFolder(), "browser");
  const words = [browser, ...launcherFlags(browser), trust].map((word) => `'${word}'`).join(" ");
  // The browser only heeds the last of its rules for names, which is the application's.
  const rule = named ? `, MAP ${named.name}:443 127.0.0.1:${named.port}` : "";
  const script = `#!/bin/sh
for word do
  shift
  case "$word" in --host-resolver-rules=*) word="$word${rule}" ;; esac
  set -- "$@" "$word"
done
exec ${words} "$@"
`;
  writeFileSync(wrapper, script, { mode: 0o755 });
  process.env.ZORVY_BROWSER = wrapper;
}
