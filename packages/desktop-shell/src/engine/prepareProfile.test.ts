/*
 * Runs `prepareProfile` on temporary folders and compares what it leaves on disk. The table covers
 * the preferences as exact text, so key order and spacing count. The second test parses the local
 * state instead, first created and then corrected.
 */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { prepareProfile } from "./prepareProfile.ts";

test.each([
  [
    "the zoom factor of all pages is removed, and all else is kept",
    `{"printing":{"enabled":false},"partition":{"per_host_zoom_levels":{"x":{"editor.localhost":{"zoom_level":0.5}}},"b":2}}`,
    `{"printing":{"enabled":false},"partition":{"b":2}}`,
  ],
  ["printing by the browser is disabled", `{"a":1,"printing":{"b":2}}`, `{"a":1,"printing":{"b":2,"enabled":false}}`],
  [
    "correct preferences aren't written again",
    `{ "printing": { "enabled": false } }`,
    `{ "printing": { "enabled": false } }`,
  ],
  ["damaged preferences are left to the browser", `{"a`, `{"a`],
])("%s", (_name, before, after) => {
  const profile = temporaryFolder();
  const path = join(profile, "Default", "Preferences");
  mkdirSync(join(profile, "Default"));
  // The file has to exist beforehand, otherwise `prepareProfile` would write a new one instead of
  // correcting it.
  writeFileSync(path, before);
  prepareProfile(profile);
  expect(readFileSync(path, "utf8")).toBe(after);
});

// On other systems, `prepareProfile` adds no `select_file_dialogs`, so both expectations would
// fail.
test.skipIf(process.platform !== "linux")(
  "the browser can't save pages, neither with a new profile nor with an old one",
  () => {
    const profile = temporaryFolder();
    const path = join(profile, "Local State");
    const state = () => JSON.parse(readFileSync(path, "utf8"));
    prepareProfile(profile);
    expect(state().select_file_dialogs).toEqual({ allowed: false });
    // Overwrites the state just created with one that lacks the setting; its `a` must survive the
    // correction.
    writeFileSync(path, `{"a":1}`);
    prepareProfile(profile);
    expect(state()).toEqual({ a: 1, select_file_dialogs: { allowed: false } });
  },
);
