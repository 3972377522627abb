/** Opens a file in the windows of two users who edit it together: npm run together -- FILE [legacy|crdt] */
import { readFile } from "node:fs/promises";
import { basename, resolve } from "node:path";

const [path, editing = "crdt"] = process.argv.slice(2);
if (!path || (editing !== "legacy" && editing !== "crdt")) {
  console.error("Say which file: npm run together -- FILE [legacy|crdt]");
  process.exit(1);
}
// npm runs its scripts in the project's folder, but the user names a file from their own.
const data = await readFile(resolve(process.env.INIT_CWD ?? "", path));
// What this loads later would otherwise wait for this module, and this one for that.
const { app } = await import("@zorvy/desktop-shell");
const { TestSite } = await import("@zorvy/session-editor/testing");
const site = await TestSite.start({ isVisible: true });
const file = await site.share(basename(path), data, { editing });
const { width, height } = app.primaryWorkArea();
const windows = await Promise.all(
  ["Анна", "Борис"].map((name, index) => {
    const user = { id: index + 1, name, canEdit: true };
    return site.open(file, user, { x: (index * width) / 2, width: width / 2, height });
  }),
);
// A browser would ask whoever leaves with unsent words. These windows ask nothing, and stay for as long as it takes to
// answer.
for (const { window } of windows) {
  window.on("close", (event) => {
    event.prevent();
    setTimeout(() => window.destroy(), 1000);
  });
}
console.log(`Others can join at ${site.addressFor(file, { id: 3, name: "Вера", canEdit: true })}`);
await Promise.all(windows.map(({ window }) => new Promise<void>((resolve) => window.on("closed", resolve))));
process.exit();
