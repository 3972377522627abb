import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { execLine } from "./desktopEntry.ts";
import { runProgram } from "./runProgram.ts";

export interface SchemeHandler {
  /** Names the entry among the desktop's programs. */
  application: string;
  /** The program and its arguments; the address comes last. */
  command: readonly string[];
  /** Where the desktop's data of the user are. */
  dataFolder: string;
}

/** Makes a program the one that opens addresses of a scheme, on Linux and Windows. On macOS its bundle says so. */
export async function claimScheme(scheme: string, handler: SchemeHandler): Promise<void> {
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
