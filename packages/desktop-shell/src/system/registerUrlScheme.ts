import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { execLine } from "./desktopEntry.ts";
import { runProgram } from "./runProgram.ts";

export interface SchemeHandler {
  /** The name of the entry in the desktop's list of programs. */
  application: string;
  /** The program and its arguments. The address is appended to them. */
  command: readonly string[];
  /** The folder with the desktop's data for this user. */
  dataFolder: string;
}

/** Registers a program for the addresses of a URL scheme, on Linux and Windows. On macOS, its bundle does that. */
export async function registerUrlScheme(scheme: string, handler: SchemeHandler): Promise<void> {
  if (process.platform === "linux") await claimOnLinux(scheme, handler);
  if (process.platform === "win32") await claimOnWindows(scheme, handler);
}

async function claimOnLinux(scheme: string, { application, command, dataFolder }: SchemeHandler): Promise<void> {
  const type = `x-scheme-handler/${scheme}`;
  const name = `${application}-${scheme}.desktop`;
  const entry = `[Desktop Entry]
Type=Application
Name=${application}
Exec=${execLine(command)} %u
MimeType=${type};
NoDisplay=true
`;
  const folder = join(dataFolder, "applications");
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, name), entry);
  const { exitCode } = await runProgram("xdg-mime", ["default", name, type]);
  if (exitCode) throw new Error(`The desktop didn't accept ${name}`);
}

async function claimOnWindows(scheme: string, { command }: SchemeHandler): Promise<void> {
  const key = `HKCU\\Software\\Classes\\${scheme}`;
  const open = [...command, "%1"].map((word) => `"${word}"`).join(" ");
  for (const words of [
    [key, "/ve", "/d", `URL:${scheme}`],
    [key, "/v", "URL Protocol", "/d", ""],
    [`${key}\\shell\\open\\command`, "/ve", "/d", open],
  ]) {
    const { exitCode } = await runProgram("reg.exe", ["add", ...words, "/f"]);
    if (exitCode) throw new Error(`Windows didn't accept the scheme ${scheme}`);
  }
}
