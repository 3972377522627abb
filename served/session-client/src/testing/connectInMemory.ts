import type { PushConnection } from "../push/PushSocket.ts";

export interface Peer {
  send(text: string): void;
  close(): void;
}

/** Connects a web page to a server in the same process. As over a network, messages arrive asynchronously. */
export function connectInMemory(listen: (peer: Peer) => () => void): PushConnection {
  let isOpen = true;
  const end = () => {
    isOpen = false;
    onEnd();
  };
  const connection: PushConnection = { onmessage: null, onclose: null, onerror: null, close: () => isOpen && end() };
  const later = (work: () => void) => queueMicrotask(() => isOpen && work());
  const onEnd = listen({
    send: (data) => later(() => connection.onmessage?.({ data })),
    close: () =>
      later(() => {
        end();
        connection.onclose?.({ code: 1006 });
      }),
  });
  return connection;
}
