/*
 * Runs an HTTP server on the local machine together with a client that has the interface of the
 * real requester. The name of the called method travels as the URL path, is recorded in `asked`
 * and picks the handler from `routes`. Results come back as JSON, and error statuses as
 * `ServerRefusal`, as with the real server.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { AiRequester } from "../../aiCells/AiRequester.ts";
import type { ImportRequester } from "../../importRanges/ImportRequester.ts";
import type { SourceRequester } from "../../importRanges/SourceRequester.ts";
import { ServerRefusal } from "../../outside/ServerRefusal.ts";

type Requester = AiRequester & ImportRequester & SourceRequester;

/** The response of the fake server to each request. */
export type Routes = { readonly [Name in keyof Requester]?: (body: any) => unknown };

export interface FakeServer {
  /** The names of all requests so far. */
  readonly asked: string[];
  readonly requester: Requester;
  stop(): void;
}

/** Starts a fake server on this machine, and returns it with a client. */
export async function startFakeServer(routes: Routes): Promise<FakeServer> {
  const asked: string[] = [];
  const server = createServer(async (request, response) => {
    let text = "";
    for await (const chunk of request) text += chunk;
    const route = request.url!.slice(1) as keyof Requester;
    asked.push(route);
    try {
      // A route without a handler answers `null`, which the client returns as `undefined`.
      // Handlers must be synchronous: a promise isn't awaited and would be sent as `{}`.
      response.end(JSON.stringify(routes[route]?.(JSON.parse(text || "null")) ?? null));
    } catch {
      response.writeHead(500).end();
    }
  });
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  const call = async (route: string, body: unknown = null) => {
    const response = await fetch(`http://127.0.0.1:${port}/${route}`, { method: "POST", body: JSON.stringify(body) });
    if (!response.ok) throw new ServerRefusal(response.status);
    return (await response.json()) ?? undefined;
  };
  return {
    asked,
    requester: new Proxy({} as Requester, { get: (_, name: string) => (body: unknown) => call(name, body) }),
    stop() {
      server.close();
      // `fetch` may keep connections open for reuse, and these would delay the closing of the
      // server.
      server.closeAllConnections();
    },
  };
}
