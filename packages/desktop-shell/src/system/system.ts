import { spawn } from "node:child_process";
import { networkInterfaces } from "node:os";
import { dirname } from "node:path";
import { pathToFileURL } from "node:url";
import { Emitter } from "../events/Emitter.ts";
import { type ProgramResult, runProgram } from "./runProgram.ts";

/** How long to wait for a started program to fail. Later failures aren't reported. */
const STARTUP_FAILURE_MS = 1000;

/** Starts a program without waiting for its end. Rejects if it fails immediately. */
function startProgram(command: string, words: readonly string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const program = spawn(command, words, { stdio: "ignore", detached: true });
    program.unref();
    const timer = setTimeout(resolve, STARTUP_FAILURE_MS);
    program.on("error", reject);
    program.on("exit", (exitCode) => {
      clearTimeout(timer);
      if (exitCode) reject(new Error(`${command} ended with ${exitCode}`));
      else resolve();
    });
  });
}

const CLOCK_CHECK_MS = 5000;
/** Shorter differences are ignored, because clocks are also corrected by small amounts. */
const MIN_SLEEP_MS = 10_000;

/** Services of the user's desktop and machine. */
class System extends Emitter<{ resume: [] }> {
  #clockCheck: NodeJS.Timeout | undefined;

  /** Opens an address with the user's default program. */
  async openExternal(address: string): Promise<void> {
    const { href } = new URL(address);
    if (process.platform === "darwin") await startProgram("open", [href]);
    else if (process.platform === "win32") await startProgram("rundll32.exe", ["url.dll,FileProtocolHandler", href]);
    else await startProgram("xdg-open", [href]);
  }

  /** Shows a file in its folder, and selects it if the file manager supports that. */
  async showInFolder(path: string): Promise<void> {
    if (process.platform === "darwin") return startProgram("open", ["-R", path]);
    // Explorer returns an error code even on success.
    if (process.platform === "win32") return startProgram("explorer.exe", [`/select,${path}`]).catch(() => {});
    // A comma would separate two files.
    const address = pathToFileURL(path).href.replaceAll(",", "%2C");
    const shown = await runProgram("dbus-send", [
      "--session",
      "--print-reply",
      "--dest=org.freedesktop.FileManager1",
      "/org/freedesktop/FileManager1",
      "org.freedesktop.FileManager1.ShowItems",
      `array:string:${address}`,
      "string:",
    ]).catch(() => undefined);
    if (shown?.exitCode !== 0) await startProgram("xdg-open", [dirname(path)]);
  }

  /** Rejects if the file can't be moved to the trash. It stays in place then. */
  async moveToTrash(path: string): Promise<void> {
    const { exitCode } = await runTrashProgram(path);
    if (exitCode) throw new Error(`${path} could not be moved to the trash`);
  }

  /** Whether the machine has a network connection. The internet may be unreachable nevertheless. */
  isOnline(): boolean {
    return Object.values(networkInterfaces()).some((addresses) => addresses?.some(({ internal }) => !internal));
  }

  /** "resume" is fired after the machine has slept. */
  override on(name: "resume", listener: () => void): () => void {
    this.#clockCheck ??= this.#watchClock();
    return super.on(name, listener);
  }

  /** While the machine sleeps, the time of day advances, but not the running time of a process. */
  #watchClock(): NodeJS.Timeout {
    let ahead = Date.now() - performance.now();
    return setInterval(() => {
      const now = Date.now() - performance.now();
      if (now - ahead > MIN_SLEEP_MS) this.emit("resume");
      ahead = now;
    }, CLOCK_CHECK_MS).unref();
  }
}

export const system = new System();

/** The path is passed as an argument and never becomes part of the script. */
function runTrashProgram(path: string): Promise<ProgramResult> {
  if (process.platform === "darwin") {
    const script = `on run {path}
      tell application "Finder" to delete POSIX file path
    end run`;
    return runProgram("osascript", ["-e", script, path]);
  }
  if (process.platform === "win32") {
    const script = `Add-Type -AssemblyName Microsoft.VisualBasic
      [Microsoft.VisualBasic.FileIO.FileSystem]::DeleteFile($env:TRASHED_FILE, 'OnlyErrorDialogs', 'SendToRecycleBin')`;
    return runProgram("powershell.exe", ["-NoProfile", "-Command", script], { TRASHED_FILE: path });
  }
  return runProgram("gio", ["trash", "--", path]);
}
