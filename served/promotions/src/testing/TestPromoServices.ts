import type { IncomingMessage, ServerResponse } from "node:http";
import { trustTestServers } from "@zorvy/desktop-shell/testing";
import { TestHttpsServer } from "@zorvy/services-menu/testing";
import type { PromotionSettings } from "@zorvy/session-editor";
import { exampleImages, exampleTranslations } from "../records/examplePromos.ts";

const NAME = "promos.example";
const ORIGIN = `https://${NAME}`;

export type ServiceFault = "returns an error" | "doesn't respond" | "returns malformed data";

/**
 * Fakes for the five services of promotions. Windows that are opened afterwards use them.
 *
 *     const services = await TestPromoServices.open();
 *     services.select({ format: "popup", promo: { name: "spring" } });
 *     const file = await site.share("lease.docx", makeDocument(["Lessor"]), { promotions: services.settings });
 */
export class TestPromoServices extends TestHttpsServer {
  readonly settings: PromotionSettings = {
    project: "stowlyDesktop",
    selection: ORIGIN,
    userData: ORIGIN,
    counter: ORIGIN,
    gateway: ORIGIN,
    tariffs: ORIGIN,
  };
  /** The stored data of the user, by key. */
  readonly userData = new Map<string, string>();
  /** The fault that all services simulate. */
  fault: ServiceFault | undefined;
  #selection: object = {};
  /** All requests, oldest first. */
  readonly requests: {
    readonly method: string;
    readonly url: string;
    readonly headers: object;
    readonly body: string;
  }[] = [];

  static async open(): Promise<TestPromoServices> {
    const services = await new TestPromoServices().start();
    trustTestServers({ name: NAME, port: services.port });
    return services;
  }

  /** Selects promotions for later requests. */
  select(...selectedPromos: object[]): void {
    this.#selection = {
      translations: exampleTranslations,
      imageStore: exampleImages,
      current: { isSelected: true, selectedPromos },
    };
  }

  /** Resets all data and requests. */
  reset(): void {
    this.#selection = {};
    this.fault = undefined;
    this.userData.clear();
    this.requests.length = 0;
  }

  /** Returns the bodies of all requests to a path. */
  bodiesOf(path: string): string[] {
    return this.requests.filter(({ url }) => url.startsWith(path)).map(({ body }) => body);
  }

  /** The paths of the metrics that the counter has received. */
  get metrics(): string[][] {
    const lines = this.bodiesOf("/clicks/click")
      .join("\r\n")
      .matchAll(/\/path=flyerbox\.metric\/vars=-path=([^,/]*)/g);
    return [...lines].map(([, path]) => JSON.parse(decodeURIComponent(path!)));
  }

  protected override answer({ method, url, headers }: IncomingMessage, body: string, response: ServerResponse): void {
    this.requests.push({ method: method!, url: url!, headers, body });
    if (this.fault === "doesn't respond") return;
    if (this.fault === "returns an error") response.writeHead(500).end();
    else if (this.fault === "returns malformed data") response.end('{"current": [5], "x"');
    else if (url === "/v1/promos/select") response.end(JSON.stringify(this.#selection));
    else if (url === "/v1/promo-data") response.end(JSON.stringify(Object.fromEntries(this.userData)));
    else if (url!.startsWith("/v1/promo-data/")) {
      this.userData.set(decodeURIComponent(url!.slice("/v1/promo-data/".length)), JSON.parse(body).value);
      response.end();
    } else response.setHeader("Content-Type", "text/html").end("<title>A service</title>");
  }
}
