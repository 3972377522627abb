import { randomUUID } from "node:crypto";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import { relative, sep } from "node:path";
import { LOG_PATH, type LogLine } from "@zorvy/desktop-ipc";
import { escapeXml, withResolvers } from "@zorvy/utils";
import sirv from "sirv";
import type { SocketPort } from "../ports/SocketPort.ts";

const HOST = "editor.localhost";

/** Where all pages live. It is the same at every start, so what pages store stays theirs. */
export const PAGE_ORIGIN = `http://${HOST}`;

/** Forbids new windows, which the browser would open beside ours, and content from elsewhere. */
const PAGE_RULES = [
  "sandbox allow-scripts allow-same-origin allow-forms allow-modals allow-downloads",
  "default-src 'self' data: blob:",
  "script-src 'self' 'wasm-unsafe-eval' blob:",
  "style-src 'self' 'unsafe-inline'",
  "object-src 'none'",
  "base-uri 'self'",
].join("; ");

/** The address of a file in the pages' folder. */
export function pageAddress(folder: string, file: string): string {
  return `${PAGE_ORIGIN}/${relative(folder, file).split(sep).map(encodeURIComponent).join("/")}`;
}

/** Where new windows begin. The browser remembers things about a window by its path, so they all have the same. */
const OPENING = "/?open=";

/** The address at which a new window waits until it is known what it shows. */
export interface Opening {
  address: string;
  /** Sends the window on to a page. */
  leadTo(page: string): void;
  /** Shows a few words in it. */
  say(text: string): void;
}

type OpeningAnswer = { page: string } | { text: string };

/** Says it on white, like most pages, and only to those who have to wait. */
const waitingPage = (text: string) => `<!doctype html>
<meta charset="utf-8">
<title>${escapeXml(text)}</title>
<style>
  html { background: #fff }
  p { font: 15px sans-serif; color: #666; text-align: center; margin-top: 40vh; animation: appear 0.3s 0.7s both }
  @keyframes appear { from { opacity: 0 } }
</style>
<p>${escapeXml(text)}</p>`;

/** A connection is announced over another line at the same moment; one that nobody announces is not ours. */
const ANNOUNCEMENT_LIMIT_MS = 10_000;

/**
 * Serves the pages their own files and connects their ports. It listens on this machine only, and answers only who
 * shows the key: a cookie that just our browser has, and that no script can read.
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
      // Looks for files when they are asked for, not all at the start.
      dev: true,
      etag: true,
      setHeaders(response, path) {
        // The build names these files by their content.
        const isLasting = path.startsWith("/assets/");
        response.setHeader("Cache-Control", isLasting ? "max-age=31536000, immutable" : "no-cache");
      },
    });
    this.#server = createServer((request, response) => this.#answer(request, response));
    this.#server.on("upgrade", (request, socket: Socket) => void this.#connect(request, socket));
  }

  /** `folder` holds the pages, and is all that can be read. `socket` is the descriptor of one that listens already. */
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

  /** How the browser finds the server behind the pages' lasting address, as a rule for its name look-up. */
  get resolverRule(): string {
    return `MAP ${HOST}:80 127.0.0.1:${this.port}`;
  }

  /** The address of a page, given as an address already or as a file in the pages' folder. */
  addressOf(addressOrFile: string): string {
    return URL.canParse(addressOrFile) && /^\w{2,}:/.test(addressOrFile)
      ? addressOrFile
      : pageAddress(this.#folder, addressOrFile);
  }

  /** Each opening serves one window. */
  prepareOpening(id: string = randomUUID()): Opening {
    const { promise, resolve } = withResolvers<OpeningAnswer>();
    this.#openings.set(id, promise);
    return {
      address: `${PAGE_ORIGIN}${OPENING}${id}`,
      leadTo: (page) => resolve({ page }),
      say: (text) => resolve({ text }),
    };
  }

  /** The connection that a page's bridge script has announced. */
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
    // A window that opens has no key yet; what it is told there is no secret.
    if (method === "GET" && url.startsWith(OPENING)) this.#open(url.slice(OPENING.length), response);
    else if (!this.#isOurs(request)) response.writeHead(403).end();
    else if (method === "POST" && url === LOG_PATH && headers.origin === PAGE_ORIGIN) this.#readLog(request, response);
    else if (method !== "GET" && method !== "HEAD") response.writeHead(405).end();
    else this.#serveFile(request, response, () => void response.writeHead(404).end());
  }

  async #open(id: string, response: ServerResponse): Promise<void> {
    const answer = await this.#openings.get(id);
    // A browser that has ended meanwhile leaves the opening to the one that takes its place.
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
    // The start of the browser shouldn't wait for the libraries behind this.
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
