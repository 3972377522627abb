import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { findBrowser, launcherFlags } from "../engine/findBrowser.ts";
import { temporaryFolder } from "./temporaryFolder.ts";

/**
 * Gives the browser of applications that are started from now on additional flags. If a flag occurs twice, the browser
 * only uses the last one, which is the application's, so `additions` are inserted at the beginning of the values of
 * existing flags.
 */
export function addBrowserFlags(flags: readonly string[], additions: Readonly<Record<string, string>> = {}): void {
  const browser = findBrowser()!;
  const wrapper = join(temporaryFolder(), "browser");
  const words = [browser, ...launcherFlags(browser), ...flags].map((word) => `'${word}'`).join(" ");
  const cases = Object.entries(additions).map(
    ([name, addition]) => `    ${name}=*) word="${name}=${addition}\${word#*=}" ;;\n`,
  );
  const script = `#!/bin/sh
for word do
  shift
  case "$word" in
${cases.join("")}  esac
  set -- "$@" "$word"
done
exec ${words} "$@"
`;
  writeFileSync(wrapper, script, { mode: 0o755 });
  process.env.ZORVY_BROWSER = wrapper;
}
