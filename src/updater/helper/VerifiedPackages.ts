import { createHash } from "node:crypto";
import { type FileHandle, mkdir, open, rm, statfs } from "node:fs/promises";
import { join } from "node:path";
import {
  digestFile,
  ensureOwnFolder,
  type InstallerKind,
  installerKindOf,
  lockFile,
  parseInstalledReleaseManifest,
  type ReleaseManifest,
  readInstalledVersion,
  readOwnFile,
  replaceOwnFile,
  type TargetSystem,
  type UpdaterConfig,
} from "@zorvy/updater";
import { isNewerVersion } from "@zorvy/utils";
import { type HelperCommand, RELEASES, type ReleaseRole } from "../helperProtocol.ts";
import type { ByteStream } from "./ByteStream.ts";
import { HelperFailure } from "./HelperFailure.ts";
import { describePackage, installPackage, type PackageDescription } from "./packageTools.ts";

type Preparation = Extract<HelperCommand, { command: "prepare" }>;
type Release = Preparation["releases"][ReleaseRole];

/** The operation for which the packages in the folder were verified. */
interface Purpose {
  operationId: string;
  versions: Record<ReleaseRole, string>;
}

const MAX_MANIFEST_BYTES = 256 * 1024;
const MAX_PURPOSE_BYTES = 4096;
const MAX_OUTPUT_BYTES = 64 * 1024;

/**
 * The packages of one update, in a folder that only root can access. Only packages with a valid signature of this
 * build's keys are stored there, and only packages from there are installed.
 */
export class VerifiedPackages {
  readonly #updater: UpdaterConfig;
  readonly #system: TargetSystem;
  readonly #folder: string;
  /** The operation for which this process may install the packages. Nothing is installed while it is undefined. */
  #purpose: Purpose | undefined;
  /** The packages that this process has verified. Only root could have changed them since then. */
  readonly #checked = new Set<ReleaseRole>();

  private constructor(
    updater: UpdaterConfig,
    system: TargetSystem,
    folder: string,
    /** While it is open, the helpers of other users can't start. */
    readonly lock: FileHandle,
  ) {
    this.#updater = updater;
    this.#system = system;
    this.#folder = folder;
  }

  static async open(updater: UpdaterConfig, system: TargetSystem): Promise<VerifiedPackages> {
    const home = join("/var/lib", updater.identity.product);
    const folder = join(home, "update");
    await mkdir(home, { recursive: true });
    await ensureOwnFolder(folder);
    await (await open(join(folder, "lock"), "a", 0o600)).close();
    const lock = await lockFile(join(folder, "lock"));
    if (!lock) throw new HelperFailure("HELPER_UNAVAILABLE");
    return new VerifiedPackages(updater, system, folder, lock);
  }

  /** Returns whether an earlier helper has stored the packages of this operation and they may still be installed. */
  async isReadyFor(operationId: string): Promise<boolean> {
    const purpose = await this.#readPurpose();
    if (purpose?.operationId !== operationId) return false;
    // If a newer version has been installed since then, it must not be replaced by an older one.
    const installed = await this.#readInstalledVersion();
    if (installed !== undefined && !Object.values(purpose.versions).includes(installed)) return false;
    this.#purpose = purpose;
    return true;
  }

  /** Receives both packages of an operation: the new version and the installed one. */
  async receive({ operationId, releases }: Preparation, stream: ByteStream): Promise<void> {
    const versions = { target: releases.target.version, rollback: releases.rollback.version };
    const isUpdate = isNewerVersion(versions.target, versions.rollback);
    if (!isUpdate || (await this.#readInstalledVersion()) !== versions.rollback) {
      throw new HelperFailure("INSTALLED_VERSION_MISMATCH");
    }
    await this.clear();
    try {
      for (const role of RELEASES) await this.#receiveRelease(role, releases[role], stream);
    } catch (error) {
      // Rejected packages aren't needed any more.
      await this.clear();
      throw error;
    }
    const purpose: Purpose = { operationId, versions };
    await replaceOwnFile(this.#pathOf("purpose"), Buffer.from(JSON.stringify(purpose)));
    this.#purpose = purpose;
  }

  /** Installs one of the packages. Returns the output of the system's installer, and whether it has succeeded. */
  async install(role: ReleaseRole): Promise<{ isDone: boolean; output: string }> {
    const purpose = this.#purpose;
    if (!purpose) throw new HelperFailure("INVALID_STATE");
    // Packages from an earlier helper may not have been written to the disk completely.
    if (!this.#checked.has(role)) await this.#checkLeftPackage(role, purpose.versions[role]);
    const file = await open(this.#pathOf("output"), "w+", 0o600);
    try {
      const isDone = await installPackage(this.#kind, this.#pathOf(role), file);
      const { buffer, bytesRead } = await file.read(Buffer.alloc(MAX_OUTPUT_BYTES), 0, MAX_OUTPUT_BYTES, 0);
      return { isDone, output: buffer.toString("utf8", 0, bytesRead) };
    } finally {
      await file.close();
    }
  }

  async clear(): Promise<void> {
    this.#purpose = undefined;
    this.#checked.clear();
    // The purpose is deleted first, because it marks the other files as verified.
    for (const name of ["purpose", ...RELEASES.flatMap((role) => [role, manifestOf(role)]), "output"]) {
      await rm(this.#pathOf(name), { force: true });
    }
  }

  async #readPurpose(): Promise<Purpose | undefined> {
    const stored = await readOwnFile(this.#pathOf("purpose"), MAX_PURPOSE_BYTES);
    return stored.ok ? JSON.parse(stored.payload.toString()) : undefined;
  }

  get #kind(): InstallerKind {
    return installerKindOf[this.#system.platform];
  }

  #pathOf(name: string): string {
    return join(this.#folder, name);
  }

  #readInstalledVersion(): Promise<string | undefined> {
    return readInstalledVersion(this.#kind, this.#updater.identity.product);
  }

  async #receiveRelease(role: ReleaseRole, release: Release, stream: ByteStream): Promise<void> {
    if (release.manifestBytes > MAX_MANIFEST_BYTES) throw new HelperFailure("MANIFEST_VERIFICATION_FAILED");
    await this.#store(manifestOf(role), release.manifestBytes, stream);
    const { artifact } = await this.#readManifest(role, release.version);
    await this.#checkSpace("staging", this.#folder, artifact.size);
    const sha256 = await this.#store(role, artifact.size, stream);
    if (sha256 !== artifact.sha256) throw new HelperFailure("ARTIFACT_VERIFICATION_FAILED");
    const { installedBytes } = await this.#describe(role, release.version);
    if (role === "target") await this.#checkSpace("destination", "/opt", installedBytes);
    this.#checked.add(role);
  }

  /** Returns the digest of the stored bytes. */
  async #store(name: string, length: number, stream: ByteStream): Promise<string> {
    const digest = createHash("sha256");
    const file = await open(this.#pathOf(name), "wx", 0o600);
    try {
      for await (const bytes of stream.read(length)) {
        digest.update(bytes);
        await file.writeFile(bytes);
      }
      await file.sync();
      return digest.digest("hex");
    } finally {
      await file.close();
    }
  }

  async #checkLeftPackage(role: ReleaseRole, version: string): Promise<void> {
    const { artifact } = await this.#readManifest(role, version);
    const { size, sha256 } = await digestFile(this.#pathOf(role), "artifact");
    if (size !== artifact.size || sha256 !== artifact.sha256) throw new HelperFailure("ARTIFACT_VERIFICATION_FAILED");
    await this.#describe(role, version);
  }

  /** Throws if the package doesn't contain this version of this application. */
  async #describe(role: ReleaseRole, version: string): Promise<PackageDescription> {
    const description = await describePackage(this.#kind, this.#pathOf(role)).catch((cause) => {
      throw new HelperFailure("ARTIFACT_VERIFICATION_FAILED", { cause });
    });
    const isOwn = description.name === this.#updater.identity.product && description.version === version;
    if (!isOwn) throw new HelperFailure("ARTIFACT_VERIFICATION_FAILED");
    return description;
  }

  async #readManifest(role: ReleaseRole, version: string): Promise<ReleaseManifest> {
    const bytes = await readOwnFile(this.#pathOf(manifestOf(role)), MAX_MANIFEST_BYTES);
    if (!bytes.ok) throw new HelperFailure("MANIFEST_VERIFICATION_FAILED", { cause: bytes.error });
    const context = { updater: this.#updater, target: this.#system };
    const manifest = parseInstalledReleaseManifest(bytes.payload, version, context);
    if (!manifest.ok) throw new HelperFailure("MANIFEST_VERIFICATION_FAILED", { cause: manifest.error });
    return manifest.payload;
  }

  async #checkSpace(volume: "staging" | "destination", folder: string, requiredBytes: number): Promise<void> {
    const { bavail, bsize } = await statfs(folder);
    const availableBytes = bavail * bsize;
    if (requiredBytes <= availableBytes) return;
    throw new HelperFailure("INSUFFICIENT_DISK_SPACE", {}, { volume, requiredBytes, availableBytes });
  }
}

function manifestOf(role: ReleaseRole): string {
  return `${role}.json`;
}
