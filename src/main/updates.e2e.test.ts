/*
 * Takes an installed application through one update: it is packed in two versions, the older one
 * is installed in a sandbox, and a click on its banner must lead to the newer one. Keys and clicks
 * come from xdotool, while the saved document, the log and the package database show what they
 * did. The unsaved change has to exist before the first successful click and be saved before the
 * next ones, because the test expects a question first and an installation afterwards.
 */
import { execFile } from "node:child_process";
import { chownSync, copyFileSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { product } from "@zorvy/constants";
import { ensureDisplay, whyNoWindows } from "@zorvy/desktop-shell/testing";
import { TestFeed } from "@zorvy/updater/testing";
import { Sandbox, whyNoSandbox } from "@zorvy/updater-programs/testing";
import { strFromU8, unzipSync } from "fflate";
import { expect, onTestFinished, test } from "vitest";
import { makeDocument } from "./testing/makeDocument.ts";
import { packApplication } from "./testing/packApplication.ts";

const run = promisify(execFile);
const name = product.installerName;
const obstacle = whyNoWindows() ?? whyNoSandbox();
if (obstacle) console.warn(`The application isn't installed for tests: ${obstacle}`);

test.skipIf(obstacle)(
  "an installed copy offers an update, asks about an unsaved document, and comes back as the new version",
  async () => {
    // The feed comes first, since its source is built into both packages.
    const feed = await TestFeed.start(name);
    onTestFinished(() => feed.stop());
    const versions = ["1.0.0", "1.1.0"];
    const packages = await Promise.all(
      versions.map((version) => packApplication({ version, updater: { public: feed.source } })),
    );
    for (const [index, version] of versions.entries()) await feed.publish(version, packages[index]!);

    await ensureDisplay(true);
    const sandbox = await Sandbox.start();
    onTestFinished(() => sandbox.stop());
    const pathOfUser = (file: string) => join(sandbox.home, file);
    const document = pathOfUser("Договор.docx");
    writeFileSync(document, makeDocument(["Договор аренды"]));
    // The original also holds the key, and so is for its owner alone.
    const certificate = pathOfUser("certificate.pem");
    copyFileSync(process.env.NODE_EXTRA_CA_CERTS!, certificate);
    const { uid, gid } = statSync(sandbox.home);
    // The application runs as the user of the sandbox, who must be able to read the certificate
    // and save the document.
    for (const path of [document, certificate]) chownSync(path, uid, gid);

    await sandbox.runAsAdministrator("dpkg", "--install", packages[0]!);
    const variables = [`DISPLAY=${process.env.DISPLAY}`, `NODE_EXTRA_CA_CERTS=${certificate}`];
    sandbox.spawn(["env", ...variables, name, document], { stdio: "ignore" });
    const isLogged = (words: string) =>
      readFileSync(pathOfUser(`.config/${name}/logs/main.log`), "utf8").includes(words);
    const press = (...words: string[]) => run("xdotool", words);
    // xdotool fails if its search finds no window, so a rejection simply means that there is no
    // box.
    const isAsked = () => press("search", "--class", "zenity").then(Boolean, () => false);
    // At the right of the banner, in a window that fills the screen.
    const clickUpdate = () => press("mousemove", "1172", "117", "click", "1");

    // From outside nobody sees when a window takes keys or shows its banner. So these are tried until something comes of it.
    const slowly = { interval: 1000 };
    // The file is read right after the key, perhaps before the save has finished. The callers
    // poll, so a later round sees the new text.
    const savedText = async () => {
      await press("key", "ctrl+s");
      return strFromU8(unzipSync(readFileSync(document))["word/document.xml"]!).replace(/<[^>]*>/g, "");
    };
    await expect.poll(() => press("key", "1").then(savedText), slowly).toContain("1");
    // This change stays unsaved, so that the click below has something to ask about.
    await press("key", "2");
    await expect.poll(() => clickUpdate().then(isAsked), slowly).toBe(true);
    await expect.poll(() => press("key", "Escape").then(isAsked), slowly).toBe(false);
    // The dismissed question must not have started anything.
    expect(isLogged("installation.preparation.started")).toBe(false);

    await expect.poll(savedText, slowly).toContain("2");
    await expect.poll(() => clickUpdate().then(() => isLogged("installation.preparation.started")), slowly).toBe(true);
    // The checks below look only once, so the new start is awaited before them.
    await expect.poll(() => isLogged("Start window is ready")).toBe(true);
    expect(await sandbox.run("dpkg-query", "--show", name)).toBe(`${name}\t1.1.0\n`);
    expect(isLogged('"outcome":"committed"')).toBe(true);
  },
);
