/*
 * Installs a packed application in a sandbox and updates it through its own banner, with a local
 * feed that offers two versions. The test acts like a user, with keys and clicks from xdotool, and
 * learns the results from window titles, the colour of a pixel, the application's log and the
 * saved file. The first click on the banner meets unsaved changes, the second a password prompt
 * that ends without success, and the third completes the installation. Each stage starts from the
 * state that the previous one left, so their order matters.
 */
import { execFile } from "node:child_process";
import { chownSync, copyFileSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { product } from "@zorvy/constants";
import { ensureDisplay, findWindowProblem, findWindows } from "@zorvy/desktop-shell/testing";
import { TestFeed } from "@zorvy/updater/testing";
import { findSandboxObstacle, Sandbox } from "@zorvy/updater-programs/testing";
import { strFromU8, unzipSync } from "fflate";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { makeDocument } from "./testing/makeDocument.ts";
import { packApplication } from "./testing/packApplication.ts";

const run = promisify(execFile);
const name = product.installerName;
const obstacle = findWindowProblem() ?? findSandboxObstacle();
if (obstacle) console.warn(`The application isn't installed for tests: ${obstacle}`);

const VERSIONS = ["1.0.0", "1.1.0"];
let feed: TestFeed;
let packages: string[];
// Packing needs much processor time, and takes minutes on a busy computer.
const PACKING_LIMIT_MS = 400_000;
beforeAll(async () => {
  if (obstacle) return;
  feed = await TestFeed.start(name);
  // The feed has to run before this, because its source is built into the packages.
  packages = await packApplication(VERSIONS, { updater: { public: feed.source } });
  for (const [index, version] of VERSIONS.entries()) await feed.publish(version, packages[index]!);
}, PACKING_LIMIT_MS);
afterAll(() => feed?.stop());

test.skipIf(obstacle)(
  "an installed application offers an update, asks about unsaved documents, opens other documents during this, and restarts with the new version",
  async () => {
    await ensureDisplay(true);
    const sandbox = await Sandbox.start();
    onTestFinished(() => sandbox.stop());
    const pathOfUser = (file: string) => join(sandbox.home, file);
    const [document, other] = ["Договор", "Акт"].map((title) => {
      const path = pathOfUser(`${title}.docx`);
      writeFileSync(path, makeDocument([title]));
      return path;
    }) as [string, string];
    // The original file also contains the key, so only its owner can read it.
    const certificate = pathOfUser("certificate.pem");
    copyFileSync(process.env.NODE_EXTRA_CA_CERTS!, certificate);
    const { uid, gid } = statSync(sandbox.home);
    // The test has created these files under its own account, while the application runs as the
    // user of the sandbox and must read and save them.
    for (const path of [document, other, certificate]) chownSync(path, uid, gid);

    await sandbox.runAsAdministrator("dpkg", "--install", packages[0]!);
    const variables = [`DISPLAY=${process.env.DISPLAY}`, `NODE_EXTRA_CA_CERTS=${certificate}`];
    const open = (path: string) => sandbox.spawn(["env", ...variables, name, path], { stdio: "ignore" });
    open(document);
    const timesLogged = (words: string) =>
      readFileSync(pathOfUser(`.config/${name}/logs/main.log`), "utf8").split(words).length - 1;
    const press = (...words: string[]) => run("xdotool", words);
    const isShown = async (...words: string[]) => (await findWindows(words)).length > 0;
    const isAsked = () => isShown("--class", "zenity");
    // Only the banner has this colour at this position.
    const isOffered = async () => {
      // Reads a single pixel of the whole screen, at x 900 and y 117, and prints its colour as
      // text. The position is only right while the window is maximized.
      const { stdout } = await run("import", ["-window", "root", "-crop", "1x1+900+117", "txt:-"]);
      return stdout.includes("srgb(237,242,252)");
    };
    // Clicks at the right of the banner, in a maximized window.
    const clickUpdate = () => press("mousemove", "1172", "117", "click", "1");

    const slowly = { interval: 1000 };
    const title = async () => (await press("getactivewindow", "getwindowname")).stdout.trim();
    const savedText = () => strFromU8(unzipSync(readFileSync(document))["word/document.xml"]!).replace(/<[^>]*>/g, "");
    await expect.poll(() => timesLogged("File open summary"), slowly).toBe(1);
    // The test can't see when a window accepts keys or clicks, so these are repeated until they have an effect.
    const type = (key: string) => expect.poll(() => press("key", key).then(title), slowly).toBe("Договор (Изменено)");
    // The title loses its mark once the document is saved, so repeated presses stop there.
    const save = () => expect.poll(() => press("key", "ctrl+s").then(title), slowly).toBe("Договор");
    await type("1");
    await save();
    // The key may have been typed more than once before the title changed, so only its presence is
    // checked, not the exact text.
    expect(savedText()).toContain("1");
    await type("2");
    await expect.poll(isOffered, slowly).toBe(true);
    await expect.poll(() => clickUpdate().then(isAsked), slowly).toBe(true);
    // Escape dismisses the question, and the count of 0 below shows that the installation hasn't
    // begun behind it.
    await expect.poll(() => press("key", "Escape").then(isAsked), slowly).toBe(false);
    const installations = () => timesLogged("Updater: installation.preparation.started");
    expect(installations()).toBe(0);

    await save();
    expect(savedText()).toContain("2");
    await expect.poll(isOffered, slowly).toBe(true);
    // The system asks for a password, and it isn't entered for a while.
    const prompt = "while [ -e /etc/prompt ]; do sleep 0.1; done; exit 126";
    const stubPrompt = `touch /etc/prompt; printf '#!/bin/sh\\n${prompt}' > /usr/local/bin/pkexec; chmod +x /usr/local/bin/pkexec`;
    // The file is created before the script, so the script can't find it missing and end at once.
    await sandbox.runAsAdministrator("sh", "-c", stubPrompt);
    await expect.poll(() => clickUpdate().then(installations), slowly).toBe(1);
    await expect.poll(() => sandbox.run("ps", "ax"), slowly).toContain("pkexec");
    open(other);
    // While the prompt is open, the other document leads to a box instead of a window. Removing
    // the file ends the attempt, and then the document opens and the box is gone.
    await expect.poll(isAsked, slowly).toBe(true);
    await sandbox.runAsAdministrator("rm", "/etc/prompt");
    await expect.poll(() => isShown("--name", "^Акт"), slowly).toBe(true);
    expect(await isAsked()).toBe(false);

    await sandbox.runAsAdministrator("rm", "/usr/local/bin/pkexec");
    await expect.poll(isOffered, slowly).toBe(true);
    // The stub is gone, so this second installation isn't cancelled. The count includes the first
    // attempt and therefore goes from 1 to 2.
    await expect.poll(() => clickUpdate().then(installations), slowly).toBe(2);
    await expect.poll(() => timesLogged('"outcome":"committed"'), slowly).toBeGreaterThan(0);
    expect(await sandbox.run("dpkg-query", "--show", name)).toBe(`${name}\t1.1.0\n`);
  },
);
