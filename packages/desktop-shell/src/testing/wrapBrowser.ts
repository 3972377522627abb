import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { findBrowser, launcherFlags } from "../engine/findBrowser.ts";
import { temporaryFolder } from "./temporaryFolder.ts";

/**
 * Gives the browser of an application that starts from now on other flags. It only heeds the last of a kind, which is
 * the application's, so `additions` go to the beginnings of those, by their names.
 */
export function wrapBrowser(flags: readonly string[], additions: Readonly<Record<string, string>> = {}): void {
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
