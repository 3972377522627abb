import { spawnSync } from "node:child_process";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";

test.runIf(process.platform === "linux").each([
  [[], [], 1, ["Chromium", "Xvfb", "zenity"]],
  [["chromium", "zenity"], [], 1, ["Xvfb"]],
  [["chromium", "Xvfb"], [], 1, ["zenity"]],
  [["google-chrome", "Xvfb", "kdialog"], [], 0, []],
  [["zenity"], ["--for-tests"], 0, ["Chromium", "Xvfb"]],
])("with %j installed, a start with %j exits with %i and requests %j", (installed, words, status, wanted) => {
  const PATH = temporaryFolder();
  for (const name of installed) writeFileSync(join(PATH, name), "", { mode: 0o755 });
  const answer = spawnSync(process.execPath, ["scripts/installDesktop.mjs", ...words], {
    env: { PATH },
    encoding: "utf8",
  });
  expect(answer.status).toBe(status);
  expect(["Chromium", "Xvfb", "zenity"].filter((name) => answer.stderr.includes(name))).toEqual(wanted);
});
