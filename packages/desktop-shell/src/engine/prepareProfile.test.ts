import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { prepareProfile } from "./prepareProfile.ts";

test.each([
  [
    "the factor by which all pages were made larger goes, and all else stays",
    `{"printing":{"enabled":false},"partition":{"per_host_zoom_levels":{"x":{"editor.localhost":{"zoom_level":0.5}}},"b":2}}`,
    `{"printing":{"enabled":false},"partition":{"b":2}}`,
  ],
  ["the browser no longer prints", `{"a":1,"printing":{"b":2}}`, `{"a":1,"printing":{"b":2,"enabled":false}}`],
  [
    "preferences that are right aren't written",
    `{ "printing": { "enabled": false } }`,
    `{ "printing": { "enabled": false } }`,
  ],
  ["damaged preferences are the browser's affair", `{"a`, `{"a`],
])("%s", (_name, before, after) => {
  const profile = temporaryFolder();
  const path = join(profile, "Default", "Preferences");
  mkdirSync(join(profile, "Default"));
  writeFileSync(path, before);
  prepareProfile(profile);
  expect(readFileSync(path, "utf8")).toBe(after);
});

test.skipIf(process.platform !== "linux")(
  "the browser can't save pages, with a new profile and with an old one",
  () => {
    const profile = temporaryFolder();
    const path = join(profile, "Local State");
    const state = () => JSON.parse(readFileSync(path, "utf8"));
    prepareProfile(profile);
    expect(state().select_file_dialogs).toEqual({ allowed: false });
    writeFileSync(path, `{"a":1}`);
    prepareProfile(profile);
    expect(state()).toEqual({ a: 1, select_file_dialogs: { allowed: false } });
  },
);
