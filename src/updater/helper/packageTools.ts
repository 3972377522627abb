import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import type { FileHandle } from "node:fs/promises";
import { promisify } from "node:util";
import type { InstallerKind } from "@zorvy/updater";

type Command = readonly [program: string, ...words: string[]];

interface Tools {
  /** Prints a package's name, version and installed size. */
  describe: Command;
  sizeUnit: number;
  /** Installs a package over any other version, and over an incomplete installation. */
  install: Command;
}

const TOOLS: Partial<Record<InstallerKind, Tools>> = {
  deb: {
    // biome-ignore lint/suspicious/noTemplateCurlyInString: the placeholders are for dpkg-deb.
    describe: ["dpkg-deb", "--show", "--showformat=${Package} ${Version} ${Installed-Size}"],
    sizeUnit: 1024,
    install: ["dpkg", "--force-confnew", "--install"],
  },
  rpm: {
    describe: ["rpm", "--query", "--package", "--queryformat=%{NAME} %{VERSION} %{SIZE}"],
    sizeUnit: 1,
    install: ["rpm", "--upgrade", "--oldpackage", "--replacepkgs"],
  },
};

/** The user's environment must not affect these programs. */
const ENVIRONMENT = { PATH: "/usr/sbin:/usr/bin:/sbin:/bin", LC_ALL: "C", DEBIAN_FRONTEND: "noninteractive" };

const run = promisify(execFile);

export interface PackageDescription {
  name: string;
  version: string;
  installedBytes: number;
}

export async function describePackage(kind: InstallerKind, path: string): Promise<PackageDescription> {
  const { describe, sizeUnit } = toolsFor(kind);
  const [program, ...words] = describe;
  const { stdout } = await run(program, [...words, path], { env: ENVIRONMENT });
  const [name = "", version = "", size = ""] = stdout.split(" ");
  return { name, version, installedBytes: Number(size) * sizeUnit };
}

/** Returns whether the installer has succeeded. Its output is written to `output`. */
export async function installPackage(kind: InstallerKind, path: string, output: FileHandle): Promise<boolean> {
  const [program, ...words] = toolsFor(kind).install;
  const installer = spawn(program, [...words, path], {
    env: ENVIRONMENT,
    cwd: "/",
    // The coordinator has locked the last file. If this process and the coordinator are killed, a new coordinator can
    // recognize by the lock that the installer is still running.
    stdio: ["ignore", output.fd, output.fd, 2],
  });
  const [exitCode] = await once(installer, "exit");
  return exitCode === 0;
}

/** Returns whether an installer has reported that another one is running. */
export function reportsOtherInstaller(output: string): boolean {
  return /locked by another process/.test(output);
}

function toolsFor(kind: InstallerKind): Tools {
  const tools = TOOLS[kind];
  if (!tools) throw new Error(`Nobody installs ${kind} here`);
  return tools;
}
