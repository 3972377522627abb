import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";

const WEB_ORIGIN = "https://product.invalid";

export interface CountedHit {
  /** The path of the page that the event is counted for. */
  page: string;
  isPageView: boolean;
  user: string | undefined;
  params: any;
}

/** A local web counter for tests, which records its requests. */
export class TestCounter {
  readonly hits: CountedHit[] = [];
  /** The status of its responses. `undefined` means that it never responds. */
  status: number | undefined = 200;
  readonly #server = createServer((request, response) => {
    const { pathname, searchParams: query } = new URL(request.url!, WEB_ORIGIN);
    if (pathname !== `/watch/${this.address.id}`) return void response.writeHead(404).end();
    const visitor = query.get("browser-info")!;
    this.hits.push({
      page: query.get("page-url")!.replace(WEB_ORIGIN, ""),
      isPageView: visitor.includes(":pv:1:"),
      user: /:u:([^:]+)/.exec(visitor)?.[1],
      params: JSON.parse(query.get("site-info")!),
    });
    if (this.status) response.writeHead(this.status).end();
  });

  static async start(): Promise<TestCounter> {
    const counter = new TestCounter();
    await once(counter.#server.listen(0, "127.0.0.1"), "listening");
    return counter;
  }

  /** The configuration for a build that uses this counter. */
  get address() {
    const origin = `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
    return { origin, id: "7", webOrigin: WEB_ORIGIN, launchPage: `${WEB_ORIGIN}/desktop/launch` };
  }

  close(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }
}
