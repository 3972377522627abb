/*
 * Runs the Perl script that starts the application, with a note that describes how to start a
 * browser in advance. The simulated browser sends its arguments to the simulated application,
 * which compares them with the note's template after filling in its own port and the opening word.
 * The printed line therefore tells whether the application got a working browser ("right a b") or
 * none ("alone a b").
 */
import { execFileSync, spawn, spawnSync } from "node:child_process";
import { existsSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, onTestFinished, test } from "vitest";

/** A simulated application that communicates with the browser it receives, and prints the result. */
const APPLICATION = `
const { Server, Socket } = require("node:net");
const [facts, ...template] = (process.env.ZORVY_EARLY_BROWSER ?? "").split("\\n");
if (!facts) return console.log("alone", process.argv[2]);
const [, opening, socket, line, life] = facts.split(" ");
const server = new Server().listen({ fd: Number(socket) }, () => {
  const browser = new Socket({ fd: Number(line) });
  browser.once("data", (words) => {
    const expected = ["a b", ...template.slice(5)].join(" ").replace("{port}", server.address().port).replace("{opening}", opening);
    browser.write(String(words) === expected && opening ? "right\\n" : "wrong\\n");
    browser.once("data", (answer) => console.log(String(answer), process.argv[2]));
  });
  new Socket({ fd: Number(life), writable: false }).resume().on("close", () => process.exit());
});`;

/** A simulated browser that reports its arguments and then repeats what it receives. */
const BROWSER = ["WORDS=a b", "sh", "-c", 'printf "%s" "$WORDS $*" >&4; read answer <&3; printf "%s" "$answer" >&4'];

test("the launcher starts the browser from the note of a process that has ended, for only one application", () => {
  const folder = temporaryFolder();
  const note = join(folder, "next-start");
  const application = join(folder, "application.cjs");
  writeFileSync(application, APPLICATION);
  const words = ["scripts/packaging/start-with-browser.pl", note, process.execPath, application, "a b"];
  const env = { ...process.env, DISPLAY: ":0" };
  const start = () => execFileSync("perl", words, { encoding: "utf8", env }).trim();
  // The first line is the process ID of the note's owner, followed by a variable, the command and
  // its arguments. The shell takes "browser" as its own name, so only the two options after it
  // appear in the reported words.
  const write = (owner: number) =>
    writeFileSync(note, [owner, ...BROWSER, "browser", "--at=127.0.0.1:{port}", "--window=?{opening}"].join("\n"));

  expect(start()).toBe("alone a b");
  // spawnSync returns after the process has ended, so the note's owner is no longer running.
  write(spawnSync("true").pid);
  // The elements are evaluated in order: the first start uses up the note, so the second one finds
  // none.
  expect([start(), existsSync(note), start()]).toEqual(["right a b", false, "alone a b"]);

  const running = spawn("sleep", ["60"]);
  onTestFinished(() => void running.kill());
  // While the owner is running, the note stays in place and the application starts without a
  // browser.
  write(running.pid!);
  expect([start(), existsSync(note)]).toEqual(["alone a b", true]);
});
