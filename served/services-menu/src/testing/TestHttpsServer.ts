/*
 * Provides the part that fake https servers for tests have in common: listening on a free local
 * port, CORS headers and reading the body. A subclass implements `answer` and receives requests
 * whose body is already complete.
 */
import { once } from "node:events";
import { readFileSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";

/** A local https server that accepts requests from all origins. Windows must trust the certificate of the tests. */
export abstract class TestHttpsServer {
  /**
   * The file must contain both the private key and the certificate, as it is used for both.
   * Without the variable, the constructor throws.
   */
  readonly #certificate = readFileSync(process.env.NODE_EXTRA_CA_CERTS!);
  readonly #server = createServer({ key: this.#certificate, cert: this.#certificate }, (request, response) => {
    void this.#answer(request, response);
  });

  async start(): Promise<this> {
    // Port 0 lets the system choose a free one, so `port` and `origin` can be used only after this
    // has finished.
    await once(this.#server.listen(0, "127.0.0.1"), "listening");
    return this;
  }

  get port(): number {
    return (this.#server.address() as AddressInfo).port;
  }

  get origin(): string {
    return `https://127.0.0.1:${this.port}`;
  }

  close(): void {
    this.#server.close();
    // `close` alone only stops new connections. This also ends requests that were never answered.
    this.#server.closeAllConnections();
  }

  protected abstract answer(request: IncomingMessage, body: string, response: ServerResponse): void;

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const body = await text(request);
    // A request with cookies requires the exact origin.
    response.setHeader("Access-Control-Allow-Origin", request.headers.origin ?? "null");
    response.setHeader("Access-Control-Allow-Credentials", "true");
    response.setHeader("Access-Control-Allow-Headers", "Content-Type, X-Request-ID");
    response.setHeader("Access-Control-Allow-Methods", "GET, POST, PUT");
    // Preflight requests end here, so subclasses don't see them.
    if (request.method === "OPTIONS") response.writeHead(204).end();
    else this.answer(request, body, response);
  }
}
