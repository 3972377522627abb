/*
 * Starts the application through a launcher script several times and reads from the browser's
 * environment which of the two started it. The starts share one profile folder, so an outcome
 * depends on what came before: the first finds no earlier run, and later ones find what it left.
 * When run as root, a refused start is tried as well, and finally a zoom is written into the
 * profile.
 */
import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";
import { UserDesktop } from "./testing/UserDesktop.ts";

test.skipIf(findWindowProblem())(
  "the launcher starts the browser at the same time as the application, also after a crash, but not if the profile has a zoom",
  async () => {
    // A branch of a shell case: whatever mentions root sleeps instead of returning, so the refused
    // start stays put while it is examined.
    const desktop = await UserDesktop.prepare(`*root*) exec sleep 1000 ;;`);
    const [document] = await desktop.writeDocuments();
    const profile = desktop.at("lumoko-scrivo/browser");
    const launcher = ["perl", "scripts/packaging/start-with-browser.pl", `${profile}/next-start`];
    const browsers = () => {
      const { stdout } = spawnSync("pgrep", ["-f", "--", `--user-data-dir=${profile} --remote`], { encoding: "utf8" });
      // The output ends with a newline, so the filter drops the empty last part and no process
      // gives an empty list.
      return stdout.split("\n").filter(Boolean);
    };
    let starts = 0;
    /**
     * Starts the application and returns which program has started the browser. The application passes on an
     * environment variable that it sets for itself.
     */
    const start = async (signal: NodeJS.Signals) => {
      const application = desktop.start([...launcher, ...desktop.command, document]);
      // The count of expected documents grows with the starts, since earlier ones are included.
      await desktop.waitForDocuments(++starts);
      const [browser] = browsers();
      // On Linux this file holds the environment that the process was started with.
      const variables = readFileSync(`/proc/${browser}/environ`, "utf8");
      const ended = once(application, "exit");
      application.kill(signal);
      await ended;
      // A browser left over from this start could be mistaken for the one of the next.
      await expect.poll(browsers).toEqual([]);
      return variables.includes("ZORVY_UNPACKAGED") ? "application" : "launcher";
    };
    // The elements are awaited from left to right, so the second start is the one that follows the
    // crash.
    expect([await start("SIGKILL"), await start("SIGTERM"), await start("SIGTERM")]).toEqual([
      "application",
      "launcher",
      "launcher",
    ]);

    if (process.getuid?.() === 0) {
      const installed = ["env", "--unset=ZORVY_UNPACKAGED", ...launcher, process.execPath, "dist/main/main.js"];
      const refused = desktop.start(installed);
      await expect.poll(() => desktop.countMessageBoxes("root")).toBe(1);
      await expect.poll(browsers).toEqual([]);
      const ended = once(refused, "exit");
      refused.kill("SIGKILL");
      await ended;
      expect(await start("SIGTERM")).toBe("application");
    }

    const preferences = `${profile}/Default/Preferences`;
    const zoom = { per_host_zoom_levels: { x: { "editor.localhost": { zoom_level: 0.5 } } } };
    const { partition, ...others } = JSON.parse(readFileSync(preferences, "utf8"));
    // No browser is running at this point, because start waits for its end, so nothing overwrites
    // the edited file. The other entries of partition are kept.
    writeFileSync(preferences, JSON.stringify({ ...others, partition: { ...partition, ...zoom } }));
    expect(await start("SIGTERM")).toBe("application");
  },
);
