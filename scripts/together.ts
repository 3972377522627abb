/**
 * Opens a file in the windows of two users who edit it together: npm run together -- FILE [legacy|crdt]
 *
 * Commands are read from the standard input: "offline 2" disconnects the second user's window from the network, "online
 * 2" reconnects it, and "open 2" opens it again after it was closed.
 */
import { readFile } from "node:fs/promises";
import { basename, resolve } from "node:path";
import { createInterface } from "node:readline";
import type { DrivenWindow } from "@zorvy/main/testing";

const [path, editing = "crdt"] = process.argv.slice(2);
if (!path || (editing !== "legacy" && editing !== "crdt")) {
  console.error("Say which file: npm run together -- FILE [legacy|crdt]");
  process.exit(1);
}
// npm runs scripts in the project's folder, but paths from the user are relative to the folder of their shell.
const data = await readFile(resolve(process.env.INIT_CWD ?? "", path));
// Imported dynamically, because the modules that these load later would otherwise wait for this module, which waits for
// them.
const { app } = await import("@zorvy/desktop-shell");
const { switchNetwork, TestSite } = await import("@zorvy/session-editor/testing");
const site = await TestSite.start({ isVisible: true });
const file = await site.share(basename(path), data, { editing });
const { width, height } = app.primaryWorkArea();
const names = ["Анна", "Борис"];
const windows = new Map<number, DrivenWindow>();

async function open(id: number): Promise<void> {
  const user = { id, name: names[id - 1]!, canEdit: true };
  const driven = await site.open(file, user, { x: ((id - 1) * width) / 2, width: width / 2, height });
  windows.set(id, driven);
  const { window } = driven;
  // A browser would ask users who leave with unsent changes. These windows don't, so they stay open for a moment to
  // send them.
  window.on("close", (event) => {
    event.prevent();
    setTimeout(() => window.destroy(), 1000);
  });
  window.on("closed", () => {
    windows.delete(id);
    if (!windows.size) process.exit();
  });
}

await Promise.all(names.map((_, index) => open(index + 1)));
console.log(`Others can join at ${site.addressFor(file, { id: 3, name: "Вера", canEdit: true })}`);
createInterface({ input: process.stdin }).on("line", async (line) => {
  const [what, number] = line.trim().split(" ");
  const id = Number(number);
  const driven = windows.get(id);
  if (driven && (what === "offline" || what === "online")) await switchNetwork(what === "online", driven);
  else if (!driven && what === "open" && names[id - 1]) await open(id);
  else console.log('Say "offline", "online" or "open", and whose window: 1 or 2');
});
