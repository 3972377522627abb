/*
 * Puts real HTTP and WebSocket connections in front of the fake server. Each HTTP request is read
 * completely, passed on as a fetch Request, and its answer copied back; each upgraded connection
 * becomes a peer that the server can send to or close.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { WebSocketServer } from "ws";
import type { TestSessionServer } from "./TestSessionServer.ts";

/** Makes the fake server available on a local port. Returns a function that closes it. */
export async function listenOnLoopback(server: TestSessionServer): Promise<() => void> {
  const sockets = new WebSocketServer({ noServer: true });
  const http = createServer((request, response) => void answer(server, request, response));
  http.on("upgrade", (request, socket, head) => {
    sockets.handleUpgrade(request, socket, head, (connection) => {
      const peer = { send: (text: string) => connection.send(text), close: () => connection.terminate() };
      connection.on("close", server.listen(server.origin + request.url, peer));
    });
  });
  // Port 0 lets the system choose a free port, which is known only once the server is listening.
  await once(http.listen(0, "127.0.0.1"), "listening");
  server.origin = `http://127.0.0.1:${(http.address() as AddressInfo).port}`;
  return () => {
    // Upgraded connections no longer belong to the HTTP server, so closing its connections
    // wouldn't end them.
    for (const connection of sockets.clients) connection.terminate();
    http.close();
    http.closeAllConnections();
  };
}

async function answer(server: TestSessionServer, message: IncomingMessage, response: ServerResponse): Promise<void> {
  const { method, url } = message;
  const parts: Buffer[] = [];
  for await (const part of message) parts.push(part);
  // Must be undefined when empty, since a GET Request with a body throws.
  const body = parts.length ? Buffer.concat(parts) : undefined;
  const headers = message.headers as Record<string, string>;
  const answered = await server.answer(new Request(server.origin + url, { method, headers, body }));
  // Without an answer the client sees a broken connection, not an error status.
  if (!answered) return void message.socket.destroy();
  response.writeHead(answered.status, Object.fromEntries(answered.headers));
  response.end(Buffer.from(await answered.arrayBuffer()));
}
