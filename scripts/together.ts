/**
 * Opens a file in the windows of two users who edit it together: npm run together -- FILE [legacy|crdt]
 *
 * Each line typed there does something to one of them: "offline 2" takes the second user's window off the network,
 * "online 2" brings it back, and "open 2" opens it again once it is closed.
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
// npm runs its scripts in the project's folder, but the user names a file from their own.
const data = await readFile(resolve(process.env.INIT_CWD ?? "", path));
// What this loads later would otherwise wait for this module, and this one for that.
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
  // A browser would ask whoever leaves with unsent words. These windows ask nothing, and stay for as long as it takes
  // to answer.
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
