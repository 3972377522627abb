import { randomUUID } from "node:crypto";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import { relative, sep } from "node:path";
import { LOG_PATH, type LogLine } from "@zorvy/desktop-ipc";
import { escapeXml, withResolvers } from "@zorvy/utils";
import sirv from "sirv";
import type { SocketPort } from "../ports/SocketPort.ts";

const HOST = "editor.localhost";

/** The origin of all pages. It never changes, so that the pages keep their stored data. */
export const PAGE_ORIGIN = `http://${HOST}`;

/** Forbids content from other origins, and new windows, which would open as browser windows. */
const PAGE_RULES = [
  "sandbox allow-scripts allow-same-origin allow-forms allow-modals allow-downloads",
  "default-src 'self' data: blob:",
  "script-src 'self' 'wasm-unsafe-eval' blob:",
  "style-src 'self' 'unsafe-inline'",
  "object-src 'none'",
  "base-uri 'self'",
].join("; ");

/** Returns the address of a file in the folder with the pages. */
export function pageAddress(folder: string, file: string): string {
  return `${PAGE_ORIGIN}/${relative(folder, file).split(sep).map(encodeURIComponent).join("/")}`;
}

/**
 * The path at which new windows start. It is the same for all, because the browser remembers a window's size and
 * position by its path.
 */
const OPENING = "/?open=";

/** The address at which a new window waits until its page is known. */
export interface WindowOpening {
  address: string;
  /** Redirects the window to a page. */
  redirectTo(page: string): void;
  /** Shows a short message in the window. */
  showText(text: string): void;
}

type OpeningAnswer = { page: string } | { text: string };

/** White like most pages. The message appears with a delay, so that it isn't visible if the page loads quickly. */
const waitingPage = (text: string) => `<!doctype html>
<meta charset="utf-8">
<title>${escapeXml(text)}</title>
<style>
  html { background: #fff }
  p { font: 15px sans-serif; color: #666; text-align: center; margin-top: 40vh; animation: appear 0.3s 0.7s both }
  @keyframes appear { from { opacity: 0 } }
</style>
<p>${escapeXml(text)}</p>`;

/**
 * The bridge announces a connection on the debugging connection at the same time. Connections without an announcement
 * are closed.
 */
const ANNOUNCEMENT_LIMIT_MS = 10_000;

/**
 * Serves the pages' files and connects their ports. It listens on this machine only, and requires a key: a cookie that
 * only this browser has, and that scripts can't read.
 */
export class PageServer {
  readonly key = randomUUID();
  readonly #folder: string;
  readonly #onLog: (line: LogLine) => void;
  readonly #serveFile: ReturnType<typeof sirv>;
  readonly #server: Server;
  readonly #openings = new Map<string, Promise<OpeningAnswer>>();
  readonly #awaitedPorts = new Map<string, (port: SocketPort) => void>();
  readonly #unknownPorts = new Map<string, SocketPort>();

  private constructor(folder: string, onLog: (line: LogLine) => void) {
    this.#folder = folder;
    this.#onLog = onLog;
    this.#serveFile = sirv(folder, {
      // Looks for files on demand instead of listing all of them at startup.
      dev: true,
      etag: true,
      setHeaders(response, path) {
        // The build includes a hash of the content in these file names.
        const isLasting = path.startsWith("/assets/");
        response.setHeader("Cache-Control", isLasting ? "max-age=31536000, immutable" : "no-cache");
      },
    });
    this.#server = createServer((request, response) => this.#answer(request, response));
    this.#server.on("upgrade", (request, socket: Socket) => void this.#connect(request, socket));
  }

  /**
   * `folder` contains the pages; other files can't be read. `socket` is the file descriptor of a socket that is already
   * listening.
   */
  static async start(folder: string, onLog: (line: LogLine) => void, socket?: number): Promise<PageServer> {
    const server = new PageServer(folder, onLog);
    await new Promise<void>((resolve, reject) => {
      server.#server.once("error", reject);
      server.#server.listen(socket === undefined ? { port: 0, host: "127.0.0.1" } : { fd: socket }, resolve);
    });
    return server;
  }

  get port(): number {
    return (this.#server.address() as AddressInfo).port;
  }

  /** The rule with which the browser resolves the host of the pages to this server. */
  get resolverRule(): string {
    return `MAP ${HOST}:80 127.0.0.1:${this.port}`;
  }

  /** Returns the address of a page, which is given as an address or as a file in the folder with the pages. */
  addressOf(addressOrFile: string): string {
    return URL.canParse(addressOrFile) && /^\w{2,}:/.test(addressOrFile)
      ? addressOrFile
      : pageAddress(this.#folder, addressOrFile);
  }

  /** Each opening serves one window. */
  prepareOpening(id: string = randomUUID()): WindowOpening {
    const { promise, resolve } = withResolvers<OpeningAnswer>();
    this.#openings.set(id, promise);
    return {
      address: `${PAGE_ORIGIN}${OPENING}${id}`,
      redirectTo: (page) => resolve({ page }),
      showText: (text) => resolve({ text }),
    };
  }

  /** Returns the connection that a page's bridge script has announced. */
  acceptPort(id: string): Promise<SocketPort> {
    const port = this.#unknownPorts.get(id);
    if (!port) return new Promise((resolve) => this.#awaitedPorts.set(id, resolve));
    this.#unknownPorts.delete(id);
    return Promise.resolve(port);
  }

  close(): void {
    this.#server.close();
  }

  #isOurs({ headers }: IncomingMessage): boolean {
    const cookies = headers.cookie?.split("; ") ?? [];
    return headers.host === HOST && cookies.includes(`key=${this.key}`);
  }

  #answer(request: IncomingMessage, response: ServerResponse): void {
    response.setHeader("Content-Security-Policy", PAGE_RULES);
    response.setHeader("X-Content-Type-Options", "nosniff");
    response.setHeader("Cross-Origin-Resource-Policy", "same-origin");
    const { method, url = "", headers } = request;
    // A new window doesn't have the key yet. The response contains no secrets.
    if (method === "GET" && url.startsWith(OPENING)) this.#open(url.slice(OPENING.length), response);
    else if (!this.#isOurs(request)) response.writeHead(403).end();
    else if (method === "POST" && url === LOG_PATH && headers.origin === PAGE_ORIGIN) this.#readLog(request, response);
    else if (method !== "GET" && method !== "HEAD") response.writeHead(405).end();
    else this.#serveFile(request, response, () => void response.writeHead(404).end());
  }

  async #open(id: string, response: ServerResponse): Promise<void> {
    const answer = await this.#openings.get(id);
    // If the browser has ended, the opening stays available for its replacement.
    if (response.destroyed) return;
    this.#openings.delete(id);
    if (!answer) response.writeHead(404).end();
    else if ("page" in answer) response.writeHead(302, { Location: answer.page, "Cache-Control": "no-store" }).end();
    else
      response
        .writeHead(200, { "Content-Type": "text/html", "Cache-Control": "no-store" })
        .end(waitingPage(answer.text));
  }

  async #readLog(request: IncomingMessage, response: ServerResponse): Promise<void> {
    try {
      const chunks: Buffer[] = [];
      for await (const chunk of request) chunks.push(chunk);
      this.#onLog(JSON.parse(Buffer.concat(chunks).toString()));
      response.writeHead(204).end();
    } catch {
      response.writeHead(400).end();
    }
  }

  async #connect(request: IncomingMessage, socket: Socket): Promise<void> {
    const id = /^\/port\/([\w-]+)$/.exec(request.url ?? "")?.[1];
    const requestKey = request.headers["sec-websocket-key"];
    if (!id || !requestKey || !this.#isOurs(request) || request.headers.origin !== PAGE_ORIGIN) {
      socket.destroy();
      return;
    }
    // Loaded later, so that the browser's start doesn't wait for the libraries.
    const { SocketPort } = await import("../ports/SocketPort.ts");
    const port = SocketPort.accept(socket, requestKey);
    const accept = this.#awaitedPorts.get(id);
    if (accept) {
      this.#awaitedPorts.delete(id);
      accept(port);
      return;
    }
    this.#unknownPorts.set(id, port);
    setTimeout(() => this.#unknownPorts.delete(id) && port.close(), ANNOUNCEMENT_LIMIT_MS).unref();
  }
}
