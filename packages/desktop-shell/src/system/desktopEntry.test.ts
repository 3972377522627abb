import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { execLine, installDesktopEntry } from "./desktopEntry.ts";

afterEach(() => vi.unstubAllEnvs());

test.each([
  [["editor"], "editor"],
  [["env", "A=1", "/home/я/main.js"], "env A=1 /home/я/main.js"],
  [["/opt/my editor", "100%", ""], '"/opt/my editor" 100%% ""'],
  [["/a&b", "$1\\"], '"/a&b" "\\\\$1\\\\\\\\"'],
])("the command %j is written as %s", (command, line) => {
  expect(execLine(command)).toBe(line);
});

test("a copy that isn't installed adds its own entry, which is removed when a package is installed", async () => {
  const folder = temporaryFolder();
  const entries = join(folder, "user/applications");
  const packaged = join(folder, "system/applications");
  const program = join(folder, "main.js");
  vi.stubEnv("XDG_DATA_DIRS", join(folder, "system"));
  for (const path of [entries, packaged]) mkdirSync(path, { recursive: true });
  writeFileSync(program, "");
  const install = async () => {
    const entry = { application: "editor", title: "Editor", command: ["node", program], mediaTypes: ["text/plain"] };
    await installDesktopEntry(entry, program, { dataFolder: join(folder, "user"), settingsFolder: folder });
    return readdirSync(entries).filter((name) => name.endsWith(".desktop"));
  };

  // The entry of an earlier version.
  writeFileSync(join(entries, "editor.desktop"), 'Exec="env" "ZORVY_UNPACKAGED=1" "node" %F\n');
  expect(await install()).toEqual(["editor-local.desktop"]);
  expect(readFileSync(join(entries, "editor-local.desktop"), "utf8")).toContain(`\nTryExec=${program}\n`);
  expect(statSync(program).mode & 0o111).toBe(0o111);
  const preferred = () => readFileSync(join(folder, "mimeapps.list"), "utf8");
  expect(preferred()).toBe("[Default Applications]\ntext/plain=editor-local.desktop;editor.desktop\n");

  writeFileSync(join(packaged, "editor.desktop"), "");
  writeFileSync(join(entries, "editor.desktop"), "Exec=editor --of-the-user %F\n");
  expect(await install()).toEqual(["editor.desktop"]);
  expect(preferred()).toBe("[Default Applications]\ntext/plain=editor.desktop;editor-local.desktop\n");

  rmSync(join(packaged, "editor.desktop"));
  expect(await install()).toEqual(["editor-local.desktop", "editor.desktop"]);
});
