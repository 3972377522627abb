import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";

/**
 * What the server answers to a route: a JSON value, or an error's status. The document is the one whose window asks.
 */
export type FormulaRoutes = Record<string, (body: any, document: string) => unknown>;

/** Stands in for the server that answers formulas. A test changes its `routes` as it goes on. */
export class TestFormulaServer {
  /** What has been asked, oldest first. */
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
