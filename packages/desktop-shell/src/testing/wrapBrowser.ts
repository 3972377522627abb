import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { findBrowser, launcherFlags } from "../engine/findBrowser.ts";
import { temporaryFolder } from "./temporaryFolder.ts";

/**
 * Gives the browser of an application that starts from now on other flags. Of some it only heeds the last, which is the application's:
 * `additions` says what to add to these.
 */
export function wrapBrowser(flags: readonly string[], additions: Readonly<Record<string, string>> = {}): void {
  const browser = findBrowser()!;
  const wrapper = join(temporaryFolder(), "browser");
  const words = [browser, ...launcherFlags(browser), ...flags].map((word) => `'${word}'`).join(" ");
  const cases = Object.entries(additions).map(([flag, addition]) => `${flag}=*) word="$word${addition}" ;;`);
  const script = `#!/bin/sh
for word do
  shift
  case "$word" in
    ${cases.join("\n    ")}
  esac
  set -- "$@" "$word"
done
exec ${words} "$@"
`;
  writeFileSync(wrapper, script, { mode: 0o755 });
  process.env.ZORVY_BROWSER = wrapper;
}
