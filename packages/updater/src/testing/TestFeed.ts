import { once } from "node:events";
import { mkdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { createServer, type Server } from "node:https";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import send from "send";
import type { UpdaterConfig } from "../config/UpdaterConfig.ts";
import { publishRelease, type ReleaseOptions } from "../publishing/publishRelease.ts";
import { loadSigningKeys, trustRootOf } from "../publishing/SigningKey.ts";

/**
 * A simulated server failure: no response, an error status, a redirect, or a response that ends or stalls after a
 * number of bytes.
 */
export type FeedFault = "silence" | number | `https://${string}` | { cutAfter: number } | { holdAfter: number };

export interface FeedRequest {
  path: string;
  range?: string;
  sentBytes: number;
}

/**
 * A local update server with separate signing keys. The process that requests it must be started with the test
 * certificate.
 *
 *     const feed = await TestFeed.start();
 *     await feed.publish("1.0.1", "lumoko-scrivo_1.0.1_amd64.deb");
 *     withBuildValues(config, { updater: { public: feed.source } });
 */
export class TestFeed {
  readonly product: string;
  readonly folder = temporaryFolder();
  readonly keys = loadSigningKeys(join(this.folder, "keys"));
  /** The failures by a part of the requested path, such as ".deb" or "/channels/". */
  readonly faults = new Map<string, FeedFault>();
  /** All requests, oldest first. */
  readonly requests: FeedRequest[] = [];
  /** Changing it gives all files new tags, so that partial downloads become invalid. */
  generation = 1;
  readonly #server: Server;

  private constructor(product: string, certificate: string) {
    this.product = product;
    this.#server = createServer({ key: certificate, cert: certificate }, (request, response) =>
      this.#answer(request, response),
    );
  }

  /** `certificate` is a private key with its certificate. By default, it is one that tests trust. */
  static async start(
    product = "lumoko-scrivo",
    certificate = readFileSync(process.env.NODE_EXTRA_CA_CERTS!, "utf8"),
  ): Promise<TestFeed> {
    const feed = new TestFeed(product, certificate);
    await once(feed.#server.listen(0, "127.0.0.1"), "listening");
    feed.#server.unref();
    return feed;
  }

  get origin(): `https://${string}` {
    return `https://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  /** The updater settings of a build that uses this server. */
  get source(): Omit<UpdaterConfig, "identity" | "allowedChannels"> {
    return { updateOrigin: this.origin, allowedUpdateOrigins: [this.origin], root: trustRootOf(this.keys) };
  }

  /** Returns the updater configuration of an installed version. */
  updaterOf(version: string): UpdaterConfig {
    const identity = { product: this.product, edition: "public", version };
    return { ...this.source, identity, allowedChannels: ["stable", "beta"] };
  }

  /** Publishes a package, given as a path or as bytes, on the channel "stable". */
  async publish(version: string, installer: string | Uint8Array, options: Partial<ReleaseOptions> = {}): Promise<void> {
    await publishRelease({
      feed: join(this.folder, "feed"),
      keys: this.keys,
      product: this.product,
      edition: "public",
      version,
      target: { platform: "debian", arch: "x64" },
      channel: "stable",
      installer: typeof installer === "string" ? installer : this.#fileOf(version, installer),
      ...options,
    });
  }

  /** Returns how many bytes were sent of the files whose path contains `part`. */
  sentBytes(part: string): number {
    return this.requests.reduce((sum, { path, sentBytes }) => sum + (path.includes(part) ? sentBytes : 0), 0);
  }

  stop(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  #fileOf(version: string, bytes: Uint8Array): string {
    mkdirSync(join(this.folder, "packages"), { recursive: true });
    const path = join(this.folder, "packages", `${this.product}_${version}_amd64.deb`);
    writeFileSync(path, bytes);
    return path;
  }

  #answer(request: IncomingMessage, response: ServerResponse): void {
    const path = request.url ?? "/";
    const record: FeedRequest = { path, range: request.headers.range, sentBytes: 0 };
    this.requests.push(record);
    const fault = [...this.faults].find(([part]) => path.includes(part))?.[1];
    if (fault === "silence") return;
    if (typeof fault === "number") return void response.writeHead(fault).end();
    if (typeof fault === "string") return void response.writeHead(302, { location: fault }).end();
    countBytes(response, record, fault);
    const root = join(this.folder, "feed");
    const status = statSync(join(root, path), { throwIfNoEntry: false });
    // `send` creates weak tags, with which downloads can't be resumed.
    if (status) response.setHeader("ETag", `"${status.size}-${status.mtimeMs}-${this.generation}"`);
    send(request, path, { root }).pipe(response);
  }
}

function countBytes(
  response: ServerResponse,
  record: FeedRequest,
  fault: { cutAfter: number } | { holdAfter: number } | undefined,
): void {
  const limit = fault && ("cutAfter" in fault ? fault.cutAfter : fault.holdAfter);
  const write = response.write.bind(response) as (bytes: Uint8Array) => boolean;
  response.write = (bytes: Uint8Array) => {
    const allowed = bytes.subarray(0, limit === undefined ? undefined : limit - record.sentBytes);
    record.sentBytes += allowed.length;
    const isDrained = write(allowed);
    if (allowed.length === bytes.length) return isDrained;
    if (fault && "cutAfter" in fault) response.socket?.end();
    // Returning `false` pauses the reading of the file.
    return false;
  };
}
