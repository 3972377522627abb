import type { BridgeHost, MessageChannelPort } from "@zorvy/desktop-ipc";
import { decodePortMessage, encodePortMessage } from "../ports/portCodec.ts";
import { BRIDGE_BINDING, type BridgeMessage, EXPOSE_EVENT } from "./BridgeMessage.ts";
import guardBrowserShortcuts from "./guardBrowserShortcuts.ts";

/** Runs in every document before its own scripts, in an isolated world that they can't access. */
export default function startBridge(pageArguments: string[]): BridgeHost {
  if (window.top === window) watchWindow();
  return {
    arguments: pageArguments,
    expose(name, value) {
      // Objects can't be passed between isolated worlds, but strings can.
      dispatchEvent(new CustomEvent(EXPOSE_EVENT, { detail: JSON.stringify([name, value]) }));
    },
    sendPort,
  };
}

function tell(message: BridgeMessage): void {
  (globalThis as any)[BRIDGE_BINDING](JSON.stringify(message));
}

/** Connects a page's port to a new socket, which the main process can pass to a worker. */
function sendPort(channel: string, message: unknown, port: MessageChannelPort): void {
  const id = crypto.randomUUID();
  const connection = new WebSocket(`ws://${location.host}/port/${id}`);
  connection.binaryType = "arraybuffer";
  // The first message is empty and means that the other end has started.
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
  // Makes the browser ask before closing the window. The main process decides.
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
 * Whether a key is one that users press while typing without looking at the screen. Other keys refer to what is
 * visible.
 */
function isWritingKey(event: KeyboardEvent): boolean {
  const isCommand = event.ctrlKey || event.metaKey || event.altKey;
  // AltGr types characters.
  if (isCommand && !event.getModifierState("AltGraph")) return false;
  return !/^(Escape|Shift|Control|Alt|Meta|AltGraph)$/.test(event.key);
}
