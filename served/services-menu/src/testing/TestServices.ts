import type { IncomingMessage, ServerResponse } from "node:http";
import { TestHttpsServer } from "./TestHttpsServer.ts";

/** Stands in for the servers that know which services a user has, and that count the menu's errors. */
export class TestServices extends TestHttpsServer {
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
