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

/** What the packages in the folder were checked for. */
interface Purpose {
  operationId: string;
  versions: Record<ReleaseRole, string>;
}

const MAX_MANIFEST_BYTES = 256 * 1024;
const MAX_PURPOSE_BYTES = 4096;
const MAX_OUTPUT_BYTES = 64 * 1024;

/**
 * The packages of one update, in a folder that only the administrator can enter. Nothing gets there that isn't signed
 * by the keys of this build, and nothing is installed that doesn't lie there.
 */
export class CheckedPackages {
  readonly #updater: UpdaterConfig;
  readonly #system: TargetSystem;
  readonly #folder: string;
  /** For what this process may install them. Before it has looked at that, it installs nothing. */
  #purpose: Purpose | undefined;
  /** The packages that this process has checked. Nobody else can have changed them since. */
  readonly #checked = new Set<ReleaseRole>();

  private constructor(
    updater: UpdaterConfig,
    system: TargetSystem,
    folder: string,
    /** Keeps the helpers of other users away while it is open. */
    readonly lock: FileHandle,
  ) {
    this.#updater = updater;
    this.#system = system;
    this.#folder = folder;
  }

  static async open(updater: UpdaterConfig, system: TargetSystem): Promise<CheckedPackages> {
    const home = join("/var/lib", updater.identity.product);
    const folder = join(home, "update");
    await mkdir(home, { recursive: true });
    await ensureOwnFolder(folder);
    await (await open(join(folder, "lock"), "a", 0o600)).close();
    const lock = await lockFile(join(folder, "lock"));
    if (!lock) throw new HelperFailure("HELPER_UNAVAILABLE");
    return new CheckedPackages(updater, system, folder, lock);
  }

  /** Whether an earlier helper has left the packages of this operation, which may still be installed. */
  async isReadyFor(operationId: string): Promise<boolean> {
    const purpose = await this.#readPurpose();
    if (purpose?.operationId !== operationId) return false;
    // A version that came since then must not be replaced by an older one.
    const installed = await this.#readInstalledVersion();
    if (installed !== undefined && !Object.values(purpose.versions).includes(installed)) return false;
    this.#purpose = purpose;
    return true;
  }

  /** Takes both packages of an operation: a newer one than the installed one, and that itself. */
  async receive({ operationId, releases }: Preparation, stream: ByteStream): Promise<void> {
    const versions = { target: releases.target.version, rollback: releases.rollback.version };
    const isUpdate = isNewerVersion(versions.target, versions.rollback);
    if (!isUpdate || (await this.#readInstalledVersion()) !== versions.rollback) {
      throw new HelperFailure("INSTALLED_VERSION_MISMATCH");
    }
    await this.forget();
    try {
      for (const role of RELEASES) await this.#receiveRelease(role, releases[role], stream);
    } catch (error) {
      // Nobody needs what was refused.
      await this.forget();
      throw error;
    }
    const purpose: Purpose = { operationId, versions };
    await replaceOwnFile(this.#pathOf("purpose"), Buffer.from(JSON.stringify(purpose)));
    this.#purpose = purpose;
  }

  /** Installs one of them. Returns what the system's installer has printed, and whether it has done all. */
  async install(role: ReleaseRole): Promise<{ isDone: boolean; output: string }> {
    const purpose = this.#purpose;
    if (!purpose) throw new HelperFailure("INVALID_STATE");
    // What an earlier helper has left may not have reached the disk.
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

  async forget(): Promise<void> {
    this.#purpose = undefined;
    this.#checked.clear();
    // The purpose goes first: it vouches for the others.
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

  /** Returns the digest of what it has stored. */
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

  /** Throws unless the package is one of this application, and of this version. */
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
