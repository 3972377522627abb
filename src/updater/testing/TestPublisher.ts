/*
 * Builds small Debian packages from generated files and compiled programs, and publishes them with
 * its own keys into a local folder. The first use of `programs` compiles them with the trust root
 * of these keys. Each `publish` copies them into a package tree, packs it with dpkg-deb and hands
 * the result to `publishRelease`; tests then find the package through `installerOf`. A second
 * publisher can borrow keys and programs from the first, so the same programs accept the releases
 * of both.
 */
import { execFile } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { promisify } from "node:util";
import { product } from "@zorvy/constants";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { installerKindOf, type TargetSystem } from "@zorvy/updater";
import { loadSigningKeys, publishRelease, trustRootOf } from "@zorvy/updater/publishing";
import { killableNode, killingScript, PACKAGE_SCRIPTS } from "./KillPlan.ts";

const runProgram = promisify(execFile);
const name = product.installerName;

/** How a version answers the coordinator that has started it. */
export type VersionBehaviour = "works" | "crashes" | "hangs" | "lies";

/** Publishes tiny packages with a fake application and the real install helper. */
export class TestPublisher {
  /** The folder with the published files. */
  readonly feed = temporaryFolder();
  readonly #folder = temporaryFolder();
  readonly keys: ReturnType<typeof loadSigningKeys>;
  /** The system of the packages. Those for rpm are the same, with another name. */
  readonly target: TargetSystem;
  /**
   * Holds the promise, not the folder name, so calls that overlap wait for one build. A failed
   * build is kept, too, and fails each later `publish`.
   */
  #programs: Promise<string> | undefined;

  /** If another publisher is given, its keys and programs are used. */
  constructor(platform: "debian" | "rpm" = "debian", other?: TestPublisher) {
    this.target = { platform, arch: "x64" };
    this.keys = other?.keys ?? loadSigningKeys(join(this.#folder, "keys"));
    // Reading the other publisher's getter starts its build if that hasn't begun. The programs
    // contain the trust root of its keys, so both have to come from the same publisher.
    this.#programs = other?.programs;
  }

  /** The folder of the built programs, which trust the publisher's keys. */
  get programs(): Promise<string> {
    return (this.#programs ??= this.#build());
  }

  async publish(version: string, behaviour: VersionBehaviour = "works"): Promise<void> {
    const programs = await this.programs;
    // The tree is separate for each version and behaviour, but the package's file name contains
    // just the version: publishing 1.1.0 again with another behaviour overwrites the file.
    const root = join(this.#folder, `${version}-${behaviour}`);
    const home = join(root, "opt", name);
    const files = {
      [join(home, "version")]: version,
      [join(home, "behaviour")]: behaviour,
      [join(root, "etc", name, "update-target.json")]: JSON.stringify({ schemaVersion: 1, ...this.target }),
      [join(root, "DEBIAN/control")]:
        `Package: ${name}\nVersion: ${version}\nArchitecture: amd64\nMaintainer: ${name}\nInstalled-Size: 400\nDescription: For tests\n`,
    };
    for (const [path, text] of Object.entries(files)) write(path, text);
    // `exec` replaces the shell, so the process that the caller started becomes the program itself
    // and keeps its process ID.
    const run = `#!/bin/sh\nexec /opt/${name}/node /opt/${name}`;
    write(join(root, "usr/bin", name), `${run}/application "$@"\n`, 0o755);
    write(join(home, "install-update"), `${run}/dist/resources/updater/install-helper\n`, 0o755);
    for (const script of PACKAGE_SCRIPTS) write(join(root, "DEBIAN", script), killingScript(version, script), 0o755);
    write(join(home, "node"), killableNode, 0o755);
    // `cp` doesn't create folders, so this one must exist before the helper is copied.
    mkdirSync(join(home, "dist/resources/updater"), { recursive: true });
    await runProgram("cp", [join(programs, "application"), home]);
    await runProgram("cp", [join(programs, "install-helper"), join(home, "dist/resources/updater")]);
    const installer = join(this.#folder, this.#fileName(version));
    await runProgram("dpkg-deb", ["--root-owner-group", "-Znone", "--build", root, installer]);
    const release = { feed: this.feed, keys: this.keys, product: name, edition: "public", channel: "stable" } as const;
    await publishRelease({ ...release, version, target: this.target, installer });
  }

  installerOf(version: string): string {
    const { platform, arch } = this.target;
    return join(this.feed, "releases/public", version, platform, arch, this.#fileName(version));
  }

  #fileName(version: string): string {
    return `${name}_${version}.${installerKindOf[this.target.platform]}`;
  }

  /**
   * The update origin and the trust root reach the build through a JSON file, whose path is in an
   * environment variable. The script paths are relative, so the working directory must be the
   * project's root folder.
   */
  async #build(): Promise<string> {
    const folder = join(this.#folder, "programs");
    const origin = "https://updates.example.org";
    const source = { updateOrigin: origin, allowedUpdateOrigins: [origin], root: trustRootOf(this.keys) };
    const values = join(this.#folder, "values.json");
    writeFileSync(values, JSON.stringify({ updater: { public: source } }));
    const env = { ...process.env, ZORVY_BUILD_VALUES: values };
    const standIn = resolve("src/updater/testing/standInApplication.ts");
    await runProgram(process.execPath, ["scripts/build/updaterPrograms.mjs", folder, `application=${standIn}`], {
      env,
    });
    return folder;
  }
}

/**
 * The mode counts when the file is created; an existing file keeps its own.
 */
function write(path: string, text: string, mode = 0o644): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text, { mode });
}
