/*
 * Checks how the update target is found, first with platform values that are decided without any
 * file, then with real marker files on Linux. The Linux test is one sequence on a single temporary
 * folder: each step changes what the previous one left behind, so the steps can't be reordered
 * freely. Failures are compared by reason and by whether a retry makes sense.
 */
import { chmodSync, mkdirSync, renameSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { ok } from "@zorvy/utils";
import { expect, test } from "vitest";
import { detectSystemTarget } from "./detectSystemTarget.ts";

/**
 * Files made by the test belong to the user who runs it, so that user takes the place of the
 * administrator. `getuid` doesn't exist on Windows, hence the fallback.
 */
const linux = { platform: "linux", arch: "x64", configurationFolder: "", administrator: process.getuid?.() ?? 0 };
const marker = { schemaVersion: 1, platform: "astra", arch: "x64" };

test.each([
  ["darwin", "arm64", { platform: "macos", arch: "universal" }],
  ["win32", "x64", { platform: "windows", arch: "x64" }],
  ["win32", "arm64", "unsupportedArchitecture"],
  ["linux", "arm64", "unsupportedArchitecture"],
  ["freebsd", "x64", "unsupportedPlatform"],
])("the update target for %s on %s is %j", async (platform, arch, expected) => {
  const found = await detectSystemTarget("editor", { ...linux, platform, arch });
  expect(found).toMatchObject(
    typeof expected === "string" ? { error: { context: { reason: expected } } } : ok(expected),
  );
});

test.runIf(process.platform === "linux")(
  "on Linux, the target is read from the package's marker if only the administrator can write it",
  async () => {
    const configurationFolder = temporaryFolder();
    const folder = join(configurationFolder, "editor");
    const path = join(folder, "update-target.json");
    const detect = async (changes: Partial<typeof linux> = {}, name = "editor") => {
      const found = await detectSystemTarget(name, { ...linux, configurationFolder, ...changes });
      return found.ok ? found.payload.platform : [found.error.context.reason, found.error.retryability];
    };
    expect(await detect()).toEqual(["markerUnavailable", "retryable"]);
    mkdirSync(folder, { mode: 0o755 });
    expect(await detect()).toEqual(["markerUnavailable", "retryable"]);
    writeFileSync(path, JSON.stringify(marker), { mode: 0o644 });
    expect(await detect()).toBe("astra");
    expect(await detect({}, "../editor")).toEqual(["invalidInstallerName", "terminal"]);
    // The folder's owner no longer matches, which is noticed before the marker is opened.
    expect(await detect({ administrator: 7 })).toEqual(["invalidMarkerDirectory", "terminal"]);

    // Each key is the reason expected for its text: valid JSON that breaks the schema, broken
    // JSON, and 257 bytes where 256 are allowed.
    const contents = {
      invalidMarker: JSON.stringify({ ...marker, arch: "universal" }),
      invalidMarkerEncoding: "{",
      invalidMarkerFile: " ".repeat(257),
    };
    for (const [reason, text] of Object.entries(contents)) {
      writeFileSync(path, text);
      expect(await detect()).toEqual([reason, "terminal"]);
    }
    writeFileSync(path, JSON.stringify(marker));
    // An explicit `chmod` is needed, as the mode given to `writeFileSync` applies only to new
    // files and is reduced by the umask.
    chmodSync(path, 0o666);
    expect(await detect()).toEqual(["invalidMarkerFile", "terminal"]);
    chmodSync(path, 0o644);
    // The link points to a marker with valid contents and permissions, so only the link itself can
    // cause the refusal.
    renameSync(path, `${path}.sound`);
    symlinkSync(`${path}.sound`, path);
    expect(await detect()).toEqual(["invalidMarkerFile", "terminal"]);
    // The link is still in place, but the folder is checked first and determines the reason.
    chmodSync(folder, 0o775);
    expect(await detect()).toEqual(["invalidMarkerDirectory", "terminal"]);
  },
);
