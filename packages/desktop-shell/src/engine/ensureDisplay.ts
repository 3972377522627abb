import { spawn } from "node:child_process";
import { once } from "node:events";
import { t } from "./messages.ts";

const [WIDTH, HEIGHT] = [1280, 900];

/**
 * Makes sure that windows have a screen to open on. On Linux a machine without one, as a build server, gets a virtual
 * display if that is allowed: nobody sees it, but screenshots and tests do.
 */
export async function ensureDisplay(allowsVirtual: boolean): Promise<void> {
  if (process.platform !== "linux" || process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return;
  if (!allowsVirtual) throw new Error(t("no_display"));
  process.env.DISPLAY = await startVirtualDisplay();
  console.log(`There is no display here, so the windows open on a virtual one: DISPLAY=${process.env.DISPLAY}`);
}

async function startVirtualDisplay(): Promise<string> {
  // When its last client goes, the server would start anew, and turn away whoever comes at that moment, as the window
  // manager.
  const words = ["-displayfd", "3", "-noreset", "-screen", "0", `${WIDTH}x${HEIGHT}x24`, "-nolisten", "tcp"];
  const server = spawn("Xvfb", words, { stdio: ["ignore", "ignore", "ignore", "pipe"] });
  const missing = once(server, "error").then(() => {
    throw new Error(t("no_virtual_display"));
  });
  missing.catch(() => {});
  const [number] = await Promise.race([once(server.stdio[3]!, "data"), missing]);
  const display = `:${String(number).trim()}`;
  // Without a window manager no window gets the keyboard.
  const options = { stdio: "ignore", env: { ...process.env, DISPLAY: display } } as const;
  const manager = spawn("openbox", [], options);
  manager.on("error", () => {});
  // The pointer would rest in the middle, where it chooses from a list that opens below it once the window manager is
  // ready.
  const pointer = spawn("xdotool", ["mousemove", `${WIDTH - 1}`, `${HEIGHT - 1}`], options);
  pointer.on("error", () => {});
  // Ends both when this process ends, however that happens: then the guard's input ends.
  const guard = spawn("sh", ["-c", `cat; kill ${manager.pid ?? ""} ${server.pid}`], {
    stdio: ["pipe", "ignore", "ignore"],
    detached: true,
  });
  for (const child of [server, manager, pointer, guard]) child.unref();
  (server.stdio[3] as any).unref();
  (guard.stdin as any).unref();
  return display;
}
