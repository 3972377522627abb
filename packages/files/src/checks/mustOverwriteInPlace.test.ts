/*
 * Compares the answers that an ordinary user gets for a set of paths with the expected ones. The
 * test runs as root to set owners, modes and an access list, then starts a bundled script as that
 * user in a separate process. The script prints its answers in the order of its arguments, so they
 * are compared by position.
 */
import { execFileSync, spawnSync } from "node:child_process";
import { chmodSync, chownSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build } from "esbuild";
import { expect, onTestFinished, test } from "vitest";

const NOBODY = 65534;

/**
 * `spawnSync` sets `error` if the program can't be started. With `CI` set, a missing `setfacl`
 * makes the test fail instead of being skipped.
 */
const lacksLists = !process.env.CI && !!spawnSync("setfacl").error;

// Root has write permission everywhere, and is the only user who can run a program as another one.
test.skipIf(process.getuid?.() !== 0 || lacksLists)(
  "detects files that an ordinary user may write but not replace",
  async () => {
    const folder = mkdtempSync(join(tmpdir(), "places-"));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const script = join(folder, "script.mjs");
    const contents = `
      import { mustOverwriteInPlace } from "./mustOverwriteInPlace.ts";
      console.log(JSON.stringify(await Promise.all(process.argv.slice(2).map(mustOverwriteInPlace))));`;
    const stdin = { contents, resolveDir: import.meta.dirname };
    await build({ stdin, outfile: script, bundle: true, platform: "node", target: "node20", format: "esm" });
    const make = (folderMode: number, fileMode: number, owner = 0) => {
      const place = join(folder, `${folderMode}-${fileMode}-${owner}`);
      mkdirSync(place);
      writeFileSync(join(place, "a.docx"), "");
      chownSync(join(place, "a.docx"), owner, owner);
      chmodSync(join(place, "a.docx"), fileMode);
      // Modes are set by `chmod` because the umask would reduce those passed on creation.
      chmodSync(place, folderMode);
      return join(place, "a.docx");
    };
    const closed = make(0o755, 0o666);
    symlinkSync(closed, join(folder, "link.docx"));
    // The folder lets everyone replace files, so only the access list can make this answer `true`.
    const listed = make(0o777, 0o600);
    execFileSync("setfacl", ["-m", `u:${NOBODY}:rw`, listed]);
    const expected = [
      [listed, true],
      [closed, true],
      [join(folder, "link.docx"), true],
      [make(0o755, 0o644), false],
      [make(0o777, 0o666), false],
      [make(0o777, 0o600, NOBODY), false],
      [make(0o1777, 0o666), true],
      [make(0o1777, 0o666, NOBODY), false],
      [join(folder, "missing.docx"), false],
    ] as const;
    // `mkdtemp` creates the folder with mode 0700, which would keep the other user from reaching
    // the script and the files.
    chmodSync(folder, 0o755);
    const paths = expected.map(([path]) => path);
    const answer = execFileSync(process.execPath, [script, ...paths], {
      uid: NOBODY,
      gid: NOBODY,
      cwd: folder,
      env: {},
    });
    expect(JSON.parse(answer.toString())).toEqual(expected.map(([, only]) => only));
  },
);
