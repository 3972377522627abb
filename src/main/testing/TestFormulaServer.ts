import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";

/**
 * Returns the answer to a request: a JSON value, or the status code of an error. `document` is the id of the document
 * whose window has sent the request.
 */
export type FormulaRoutes = Record<string, (body: any, document: string) => unknown>;

/** A test server for formulas. Tests can change its `routes` at any time. */
export class TestFormulaServer {
  /** The received requests, oldest first. */
  readonly requests: { route: string; body: any; document: string }[] = [];
  readonly #server = createServer(async (request, response) => {
    let text = "";
    for await (const chunk of request) text += chunk;
    const [, document = "", route = ""] = /^\/session\/main\/([^/]+)\/(.+)$/.exec(request.url!) ?? [];
    const body = JSON.parse(text);
    this.requests.push({ route, body, document });
    const answer = this.routes[route]?.(body, document);
    if (typeof answer === "number") response.writeHead(answer).end();
    else response.end(answer === undefined ? "" : JSON.stringify(answer));
  });

  constructor(public routes: FormulaRoutes = {}) {}

  async start(): Promise<string> {
    await once(this.#server.listen(0, "127.0.0.1"), "listening");
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  close(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }
}
