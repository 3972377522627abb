import { spawn } from "node:child_process";
import { once } from "node:events";
import { t } from "./messages.ts";

const [WIDTH, HEIGHT] = [1280, 900];

/**
 * Ensures that there is a display for windows. If `allowsVirtual` is set, a Linux machine without one, such as a build
 * server, gets a virtual display, which works for tests and screenshots.
 */
export async function ensureDisplay(allowsVirtual: boolean): Promise<void> {
  if (process.platform !== "linux" || process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return;
  if (!allowsVirtual) throw new Error(t("no_display"));
  process.env.DISPLAY = await startVirtualDisplay();
  console.log(`There is no display here, so the windows open on a virtual one: DISPLAY=${process.env.DISPLAY}`);
}

async function startVirtualDisplay(): Promise<string> {
  // By default, the server restarts when its last client disconnects, and refuses clients that connect at that moment,
  // such as the window manager.
  const words = ["-displayfd", "3", "-noreset", "-screen", "0", `${WIDTH}x${HEIGHT}x24`, "-nolisten", "tcp"];
  const server = spawn("Xvfb", words, { stdio: ["ignore", "ignore", "ignore", "pipe"] });
  const missing = once(server, "error").then(() => {
    throw new Error(t("no_virtual_display"));
  });
  missing.catch(() => {});
  const [number] = await Promise.race([once(server.stdio[3]!, "data"), missing]);
  const display = `:${String(number).trim()}`;
  // Without a window manager, no window gets the focus.
  const options = { stdio: "ignore", env: { ...process.env, DISPLAY: display } } as const;
  const manager = spawn("openbox", [], options);
  manager.on("error", () => {});
  // In the middle of the screen, the pointer would select an item of a list that opens below it.
  const pointer = spawn("xdotool", ["mousemove", `${WIDTH - 1}`, `${HEIGHT - 1}`], options);
  pointer.on("error", () => {});
  // Ends both processes when this process ends, for whatever reason: the input of this guard is closed then.
  const guard = spawn("sh", ["-c", `cat; kill ${manager.pid ?? ""} ${server.pid}`], {
    stdio: ["pipe", "ignore", "ignore"],
    detached: true,
  });
  for (const child of [server, manager, pointer, guard]) child.unref();
  (server.stdio[3] as any).unref();
  (guard.stdin as any).unref();
  return display;
}
