/*
 * Runs a shell script in place of a browser to check which error output remains after it ends.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { BrowserProcess } from "./BrowserProcess.ts";

test.skipIf(process.platform === "win32")("a browser that can't start leaves its last error messages", async () => {
  const folder = temporaryFolder();
  const executable = join(folder, "browser");
  // The 2000 spaces exceed the 800 characters kept; trimming removes the rest.
  writeFileSync(executable, "#!/bin/sh\nprintf '%2000s' >&2\necho 'Нет песочницы!' >&2\nexit 1", { mode: 0o755 });
  const browser = new BrowserProcess({ executable, name: "editor", profile: folder, crashDumps: folder, flags: [] });
  await browser.exited;
  // Error output can still arrive after the exit, hence the polling.
  await expect.poll(() => browser.lastWords).toBe("Нет песочницы!");
});
