/*
 * Finds the id of this machine, which secure storage mixes into its keys. The platform decides the
 * source: a registry query on Windows, `ioreg` on macOS, and a list of files elsewhere. A source
 * without a match gives `undefined`, which `readMachineId` turns into a rejection.
 */
import { execFile } from "node:child_process";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { VError } from "@zorvy/utils";

const LIMIT_MS = 10_000;
const LINUX_FILES = ["/etc/machine-id", "/var/lib/dbus/machine-id"];

/** Returns the machine id that the system created when it was installed. Rejects if there is none. */
export async function readMachineId(platform = process.platform, files = LINUX_FILES): Promise<string> {
  const id =
    platform === "win32" ? await askWindows() : platform === "darwin" ? await askMacOS() : await readAny(files);
  if (!id) throw new VError("The system has no machine id");
  // Documents are bound to this exact text, so a change to its form would make the existing ones
  // unreadable.
  return id.toLowerCase();
}

async function readAny(files: readonly string[]): Promise<string | undefined> {
  for (const file of files) {
    // An unreadable file counts as empty, so the search goes on with the next one.
    const text = await readFile(file, "utf8").catch(() => "");
    // During the first start of a system, the file contains a word instead.
    const id = /^[\da-f]{32}$/i.exec(text.trim());
    if (id) return id[0];
  }
}

async function askWindows(): Promise<string | undefined> {
  const program = join(process.env.SystemRoot ?? "C:\\Windows", "System32\\reg.exe");
  const key = "HKLM\\SOFTWARE\\Microsoft\\Cryptography";
  // `/reg:64` selects the 64-bit view of the registry, even from a 32-bit process.
  const answer = await ask(program, ["query", key, "/v", "MachineGuid", "/reg:64"]);
  return /MachineGuid\s+REG_SZ\s+(\S+)/.exec(answer)?.[1];
}

async function askMacOS(): Promise<string | undefined> {
  const answer = await ask("/usr/sbin/ioreg", ["-rd1", "-c", "IOPlatformExpertDevice"]);
  return /"IOPlatformUUID" = "([^"]+)"/.exec(answer)?.[1];
}

async function ask(program: string, words: string[]): Promise<string> {
  return (await promisify(execFile)(program, words, { timeout: LIMIT_MS, windowsHide: true })).stdout;
}
