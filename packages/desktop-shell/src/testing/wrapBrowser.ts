import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { findBrowser, launcherFlags } from "../engine/findBrowser.ts";
import { temporaryFolder } from "./temporaryFolder.ts";

/** Gives the browser of an application that starts from now on another flag. `nameRule` is one more of its rules for names. */
export function wrapBrowser(flag: string, nameRule?: string): void {
  const browser = findBrowser()!;
  const wrapper = join(temporaryFolder(), "browser");
  const words = [browser, ...launcherFlags(browser), flag].map((word) => `'${word}'`).join(" ");
  // The browser only heeds the last of its rules for names, which is the application's.
  const rule = nameRule ? `, ${nameRule}` : "";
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
