import { once } from "node:events";
import { readFileSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { createServer, type Server } from "node:https";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";

/**
 * Stands in for the servers that know which services a user has, and that count the menu's errors. Its pages need windows
 * that trust the certificate of tests.
 */
export class TestServices {
  /** What users are told, as the member `data` of the reply. */
  data: unknown = {};
  /** What they get instead: an error's status, or nothing at all. */
  fault: number | "silence" | undefined;
  /** Who has asked, oldest first. */
  readonly asked: unknown[] = [];
  /** The bodies that the counter has got. */
  readonly counted: string[] = [];
  /** The addresses of the services that were opened. */
  readonly visited: string[] = [];
  readonly #server: Server;

  private constructor() {
    const certificate = readFileSync(process.env.NODE_EXTRA_CA_CERTS!);
    this.#server = createServer({ key: certificate, cert: certificate }, (request, response) => {
      void this.#answer(request, response);
    });
  }

  static async start(): Promise<TestServices> {
    const services = new TestServices();
    await once(services.#server.listen(0, "127.0.0.1"), "listening");
    return services;
  }

  get origin(): string {
    return `https://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  close(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const body = await text(request);
    // A request with cookies needs the page's exact origin.
    response.setHeader("Access-Control-Allow-Origin", request.headers.origin ?? "null");
    response.setHeader("Access-Control-Allow-Credentials", "true");
    response.setHeader("Access-Control-Allow-Headers", "Content-Type, X-Request-ID");
    if (request.method === "OPTIONS") response.writeHead(204).end();
    else if (request.url === "/clicks/click") {
      this.counted.push(body);
      response.end();
    } else if (request.url === "/zorvy/v1/smart-components/public/global-bar/init-data") {
      this.asked.push(JSON.parse(body));
      if (typeof this.fault === "number") response.writeHead(this.fault).end();
      else if (!this.fault) response.end(JSON.stringify({ data: this.data }));
    } else {
      this.visited.push(request.url!);
      response.setHeader("Content-Type", "text/html").end("<title>A service</title>");
    }
  }
}
