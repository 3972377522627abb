import { spawn } from "node:child_process";
import { networkInterfaces } from "node:os";
import { dirname } from "node:path";
import { pathToFileURL } from "node:url";
import { Emitter } from "../events/Emitter.ts";
import { type ProgramAnswer, runProgram } from "./runProgram.ts";

/** A program that can't do what it is asked for says so within this time. */
const FAILURE_SHOWS_MS = 1000;

/** Starts a program that goes on for as long as it likes. Rejects when it fails at once. */
function startProgram(command: string, words: readonly string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const program = spawn(command, words, { stdio: "ignore", detached: true });
    program.unref();
    const timer = setTimeout(resolve, FAILURE_SHOWS_MS);
    program.on("error", reject);
    program.on("exit", (exitCode) => {
      clearTimeout(timer);
      if (exitCode) reject(new Error(`${command} ended with ${exitCode}`));
      else resolve();
    });
  });
}

const CLOCK_CHECK_MS = 5000;
/** A machine that slept for less has hardly changed, and clocks are corrected by less. */
const SHORTEST_SLEEP_MS = 10_000;

/** The user's desktop and machine around the application. */
class System extends Emitter<{ resume: [] }> {
  #clockCheck: NodeJS.Timeout | undefined;

  /** Opens an address with the program that the user has for it. */
  async openExternal(address: string): Promise<void> {
    const { href } = new URL(address);
    if (process.platform === "darwin") await startProgram("open", [href]);
    else if (process.platform === "win32") await startProgram("rundll32.exe", ["url.dll,FileProtocolHandler", href]);
    else await startProgram("xdg-open", [href]);
  }

  /** Shows a file in its folder, selected where the file manager can do that. */
  async showInFolder(path: string): Promise<void> {
    if (process.platform === "darwin") return startProgram("open", ["-R", path]);
    // Explorer ends with an error also when all went well.
    if (process.platform === "win32") return startProgram("explorer.exe", [`/select,${path}`]).catch(() => {});
    // A comma would begin another file.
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

  /** Rejects when the file can't be put there, and leaves it where it is. */
  async moveToTrash(path: string): Promise<void> {
    const { exitCode } = await runTrashProgram(path);
    if (exitCode) throw new Error(`${path} could not be moved to the trash`);
  }

  /** Whether the machine has a network. The internet may be out of reach all the same. */
  isOnline(): boolean {
    return Object.values(networkInterfaces()).some((addresses) => addresses?.some(({ internal }) => !internal));
  }

  /** "resume" comes after the machine has slept. */
  override on(name: "resume", listener: () => void): () => void {
    this.#clockCheck ??= this.#watchClock();
    return super.on(name, listener);
  }

  /** While the machine sleeps the time of day goes on, but not the time that a process runs. */
  #watchClock(): NodeJS.Timeout {
    let ahead = Date.now() - performance.now();
    return setInterval(() => {
      const now = Date.now() - performance.now();
      if (now - ahead > SHORTEST_SLEEP_MS) this.emit("resume");
      ahead = now;
    }, CLOCK_CHECK_MS).unref();
  }
}

export const system = new System();

/** The path is never part of a script. */
function runTrashProgram(path: string): Promise<ProgramAnswer> {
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
