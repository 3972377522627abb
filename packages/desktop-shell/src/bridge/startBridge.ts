import type { BridgeHost, MessageChannelPort } from "@zorvy/desktop-ipc";
import { decodePortMessage, encodePortMessage } from "../ports/portCodec.ts";
import { BRIDGE_BINDING, type BridgeMessage, EXPOSE_EVENT } from "./BridgeMessage.ts";
import guardBrowserShortcuts from "./guardBrowserShortcuts.ts";

/** Runs in every document before its own scripts, in a script world that they can't reach. */
export default function startBridge(pageArguments: string[]): BridgeHost {
  if (window.top === window) watchWindow();
  return {
    arguments: pageArguments,
    expose(name, value) {
      // Values can't cross between script worlds, texts can.
      dispatchEvent(new CustomEvent(EXPOSE_EVENT, { detail: JSON.stringify([name, value]) }));
    },
    sendPort,
  };
}

function tell(message: BridgeMessage): void {
  (globalThis as any)[BRIDGE_BINDING](JSON.stringify(message));
}

/** Joins a page's port to a connection of its own, which the main process may hand to a worker. */
function sendPort(channel: string, message: unknown, port: MessageChannelPort): void {
  const id = crypto.randomUUID();
  const connection = new WebSocket(`ws://${location.host}/port/${id}`);
  connection.binaryType = "arraybuffer";
  // The first message is empty: the other end has started.
  connection.onmessage = () => {
    connection.onmessage = ({ data }) => port.postMessage(decodePortMessage(new Uint8Array(data)), [data]);
    port.start();
  };
  connection.onclose = () => port.close();
  port.on("message", (message) => connection.send(encodePortMessage(message)));
  port.on("close", () => {
    connection.onmessage = null;
    connection.close();
  });
  tell({ kind: "port", id, channel, message });
}

function watchWindow(): void {
  guardBrowserShortcuts();
  // With this the browser asks before it closes the window; the main process answers.
  addEventListener("beforeunload", (event) => event.preventDefault());

  const tellSize = () => tell({ kind: "size", width: innerWidth, height: innerHeight });
  addEventListener("resize", tellSize);
  document.addEventListener("visibilitychange", tellSize);
  addEventListener("focus", () => tell({ kind: "focus", focused: true }));
  addEventListener("blur", () => tell({ kind: "focus", focused: false }));
  addEventListener("keydown", (event) => event.isTrusted && tell({ kind: "key", writes: isWritingKey(event) }), true);

  addEventListener("DOMContentLoaded", () => {
    tellSize();
    tell({ kind: "focus", focused: document.hasFocus() });
    let title: string | undefined;
    const tellTitle = () => {
      if (title !== document.title) tell({ kind: "title", title: (title = document.title) });
    };
    tellTitle();
    new MutationObserver(tellTitle).observe(document.head, { subtree: true, childList: true, characterData: true });
  });
}

/**
 * Whether a key is one that users press while they write without looking at the screen. Other keys are for what is on
 * it.
 */
function isWritingKey(event: KeyboardEvent): boolean {
  const isCommand = event.ctrlKey || event.metaKey || event.altKey;
  // A layout's third level writes characters.
  if (isCommand && !event.getModifierState("AltGraph")) return false;
  return !/^(Escape|Shift|Control|Alt|Meta|AltGraph)$/.test(event.key);
}
