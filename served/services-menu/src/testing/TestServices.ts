import type { IncomingMessage, ServerResponse } from "node:http";
import { TestHttpsServer } from "./TestHttpsServer.ts";

/** A fake for the servers that provide a user's services and count the menu's errors. */
export class TestServices extends TestHttpsServer {
  /** The `data` property of responses. */
  data: unknown = {};
  /** The status of error responses, or "silence" for none. */
  fault: number | "silence" | undefined;
  /** The bodies of all requests for services, oldest first. */
  readonly asked: unknown[] = [];
  /** The bodies of all requests to the counter. */
  readonly counted: string[] = [];
  /** The paths of the services that were opened. */
  readonly visited: string[] = [];

  protected override answer({ url }: IncomingMessage, body: string, response: ServerResponse): void {
    if (url === "/clicks/click") {
      this.counted.push(body);
      response.end();
    } else if (url === "/zorvy/v1/smart-components/public/global-bar/init-data") {
      this.asked.push(JSON.parse(body));
      if (typeof this.fault === "number") response.writeHead(this.fault).end();
      else if (!this.fault) response.end(JSON.stringify({ data: this.data }));
    } else {
      this.visited.push(url!);
      response.setHeader("Content-Type", "text/html").end("<title>A service</title>");
    }
  }
}
