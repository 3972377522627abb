import { type ChildProcess, execFileSync } from "node:child_process";
import { randomBytes, randomUUID } from "node:crypto";
import { once } from "node:events";
import { copyFileSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Readable } from "node:stream";
import { product } from "@zorvy/constants";
import {
  type ArtifactPair,
  ArtifactStore,
  digestFile,
  installerKindOf,
  type OperationReference,
  type OperationResult,
  type ProcessIdentity,
  readCoordinatorResult,
  readOperationRequestFile,
} from "@zorvy/updater";
import { type CacheKind, createOperationStorage, readSourceInspection } from "@zorvy/updater/testing";
import { sleep, unwrap } from "@zorvy/utils";
import type { Sandbox } from "./Sandbox.ts";
import type { TestPublisher } from "./TestPublisher.ts";

const { installerName } = product;

/** An update of a version that is installed in a sandbox, up to the point where the application hands it over. */
export class TestUpdate {
  readonly sandbox: Sandbox;
  readonly userDataPath: string;
  readonly operation: OperationReference;
  /** A process that represents the application until it quits. */
  readonly application: ProcessIdentity;

  private constructor(
    sandbox: Sandbox,
    userDataPath: string,
    operation: OperationReference,
    application: ProcessIdentity,
  ) {
    this.sandbox = sandbox;
    this.userDataPath = userDataPath;
    this.operation = operation;
    this.application = application;
  }

  /**
   * Installs a version and prepares the update to another one. Both must have been published. By default, the new
   * version has as much time to report that it works as in reality.
   */
  static async prepare(
    sandbox: Sandbox,
    publisher: TestPublisher,
    from: string,
    to: string,
    healthCheckTimeoutMs = 90_000,
  ): Promise<TestUpdate> {
    const userDataPath = join(sandbox.home, "data");
    for (const name of ["data", "starts.log"]) rmSync(join(sandbox.home, name), { recursive: true, force: true });
    mkdirSync(userDataPath);
    const install = publisher.target.platform === "rpm" ? ["rpm", "--upgrade"] : ["dpkg", "--install"];
    await sandbox.runAsAdministrator(...install, publisher.installerOf(from));

    const coordinator = join(sandbox.home, "update-coordinator");
    copyFileSync(join(await publisher.programs, "update-coordinator"), coordinator);
    const sleeper = sandbox.spawn(["sh", "-c", "echo $$; exec sleep 1000"], { stdio: ["ignore", "pipe", "ignore"] });
    const pid = Number((await once(sleeper.stdout!, "data"))[0]);
    const source = JSON.stringify({ schemaVersion: 1, mainProcess: { pid }, relatedProcesses: [] });
    const words = ["inspect-source", "v1", Buffer.from(source).toString("base64url")];
    const answer = Buffer.from(await sandbox.run(process.execPath, coordinator, ...words));
    const sourceApplication = unwrap(readSourceInspection(answer), (error) => error);

    const store = new ArtifactStore({ userDataPath });
    const operation = await createOperationStorage({
      userDataPath,
      request: {
        schemaVersion: 1,
        operationId: randomUUID(),
        createdAt: Date.now(),
        product: { product: installerName, edition: "public" },
        targetSystem: publisher.target,
        target: await cacheRelease(store, publisher, to),
        rollback: await cacheRelease(store, publisher, from),
        installation: { kind: "linux", packageName: installerName, executableName: installerName },
        sourceApplication,
        coordinatorSha256: (await digestFile(coordinator, "artifact")).sha256,
        healthNonce: randomBytes(32).toString("hex"),
        healthCheckTimeoutMs,
      },
    });
    execFileSync("chown", ["-R", "--reference", sandbox.home, userDataPath]);
    return new TestUpdate(sandbox, userDataPath, operation, sourceApplication.mainProcess);
  }

  /** Starts the coordinator like the application does. Returns its answer. */
  async handOver(): Promise<{ coordinator: ChildProcess; readiness: number | undefined }> {
    const coordinator = this.#startCoordinator(["--readiness-fd", "3"]);
    const channel = coordinator.stdio[3] as Readable;
    const [bytes] = await Promise.race([once(channel, "data"), once(coordinator, "exit")]);
    return { coordinator, readiness: bytes?.[0] };
  }

  async quitApplication(): Promise<void> {
    await this.sandbox.run("kill", String(this.application.pid));
  }

  /** Returns the path of the cached package or manifest of a release. */
  async pathOf(release: "target" | "rollback", file: "releaseManifest" | "installer"): Promise<string> {
    const { request } = unwrap(await readOperationRequestFile(this), (error) => error);
    return new ArtifactStore(this).pathOf(request[release][file]);
  }

  /** Starts the coordinator, quits the application, and waits until the coordinator has ended. */
  async run(): Promise<OperationResult["status"] | undefined> {
    const { coordinator } = await this.handOver();
    const ended = once(coordinator, "exit");
    await this.quitApplication();
    await ended;
    return (await this.readResult())?.status;
  }

  /**
   * Opens a document like a user until the application has received it. Returns the application's version, or undefined
   * if this never happens.
   */
  async openDocument(): Promise<string | undefined> {
    const document = join(this.sandbox.home, "Договор.docx");
    writeFileSync(document, "");
    for (let attempt = 0; attempt < 5; attempt++) {
      const known = this.starts.length;
      await this.sandbox.run(`/usr/bin/${installerName}`, document).catch(() => {});
      // If the application finds an unfinished update, it ends, and the coordinator starts it again at the end.
      for (let turn = 0; turn < 200; turn++) {
        const news = this.starts.slice(known);
        const opened = news.find((start) => start.endsWith(document));
        if (opened) return opened.split(" ")[0];
        if (news.at(-1)?.endsWith("leaves")) break;
        await sleep(100);
      }
      await sleep(500);
    }
    return;
  }

  async readResult(): Promise<OperationResult | null> {
    return unwrap(await readCoordinatorResult(this), (error) => error);
  }

  /** As dpkg reports it: "installed 1.1.0". */
  readInstalled(): Promise<string> {
    // biome-ignore lint/suspicious/noTemplateCurlyInString: the placeholders are for dpkg-query.
    return this.sandbox.run("dpkg-query", "--show", "--showformat=${db:Status-Status} ${Version}", installerName);
  }

  /** The result of each start of the application: "1.1.0 stays". */
  get starts(): string[] {
    const path = join(this.sandbox.home, "starts.log");
    return existsSync(path) ? readFileSync(path, "utf8").trim().split("\n") : [];
  }

  #startCoordinator(switches: readonly string[]): ChildProcess {
    const { operationId, requestDigest } = this.operation;
    const words = [this.userDataPath, operationId, requestDigest, ...switches];
    const command = [`/opt/${installerName}/node`, join(this.sandbox.home, "update-coordinator"), ...words];
    return this.sandbox.spawn(command, { stdio: ["ignore", "ignore", "ignore", "pipe"] });
  }
}

async function cacheRelease(store: ArtifactStore, publisher: TestPublisher, version: string): Promise<ArtifactPair> {
  const cache = async <Kind extends CacheKind>(kind: Kind, path: string) => {
    await store.storeCompleted(kind, readFileSync(path));
    return digestFile(path, kind);
  };
  const installer = publisher.installerOf(version);
  return {
    version,
    installerKind: installerKindOf[publisher.target.platform],
    releaseManifest: await cache("releaseManifest", join(installer, "../manifest.json")),
    installer: await cache("artifact", installer),
  };
}
