import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import type { FileHandle } from "node:fs/promises";
import { promisify } from "node:util";
import type { InstallerKind } from "@zorvy/updater";

type Command = readonly [program: string, ...words: string[]];

interface Tools {
  /** Prints a package's name, its version and its size when it is installed. */
  describe: Command;
  sizeUnit: number;
  /** Installs a package over any other version, and over one that was broken off. */
  install: Command;
}

const TOOLS: Partial<Record<InstallerKind, Tools>> = {
  deb: {
    // biome-ignore lint/suspicious/noTemplateCurlyInString: dpkg-deb fills it in.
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

/** Nothing of the user's may change what they do. */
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

/** Returns whether the installer says that it has done all. What it prints goes into `output`. */
export async function installPackage(kind: InstallerKind, path: string, output: FileHandle): Promise<boolean> {
  const [program, ...words] = toolsFor(kind).install;
  const installer = spawn(program, [...words, path], {
    env: ENVIRONMENT,
    cwd: "/",
    // The coordinator has locked the last one. So a new coordinator learns that the installer still works, although
    // this process and the former coordinator have been killed.
    stdio: ["ignore", output.fd, output.fd, 2],
  });
  const [exitCode] = await once(installer, "exit");
  return exitCode === 0;
}

/** Whether an installer has printed that it can't begin because another one works. */
export function saysBusy(output: string): boolean {
  return /locked by another process/.test(output);
}

function toolsFor(kind: InstallerKind): Tools {
  const tools = TOOLS[kind];
  if (!tools) throw new Error(`Nobody installs ${kind} here`);
  return tools;
}
