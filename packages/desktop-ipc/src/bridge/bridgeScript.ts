import { DocumentKind } from "@zorvy/constants";
import { readRendererStateBootstrap } from "../bootstrap/rendererStateBootstrap.ts";
import { MessageChannelPort } from "../ports/MessageChannelPort.ts";
import { WINDOW_PORT_CHANNEL } from "../window/windowPortChannel.ts";
import type { BridgeHost } from "./BridgeHost.ts";

/**
 * The channels on which an editor's renderer offers the port for its file's content, which the main process forwards to
 * the conversion worker.
 */
export const conversionChannels: Readonly<Record<DocumentKind, string>> = {
  [DocumentKind.DOC]: "file:open-document",
  [DocumentKind.XLS]: "file:open-spreadsheet",
};

/**
 * Returns the bridge script of an editor window, or of the start window if `kind` is missing.
 *
 * The script gives the page its initial state and, in an editor, the settings that a server would write into the page.
 * It also forwards the ports that the page posts to its own window. The page has no other connection to the outside.
 */
export function bridgeScript(kind?: DocumentKind): (host: BridgeHost) => void {
  const conversionChannel = kind === undefined ? undefined : conversionChannels[kind];
  return (host) => {
    host.expose("rendererStateBootstrap", readRendererStateBootstrap(host.arguments));
    if (window.top !== window) return;
    if (kind !== undefined) host.expose("AppSettings", appSettingsOf(kind));
    window.addEventListener("message", ({ source, data, ports }) => {
      if (source !== window || ports.length !== 1) return;
      const port = new MessageChannelPort(ports[0]!);
      const { timeOrigin } = performance;
      if (data?.channel === WINDOW_PORT_CHANNEL) host.sendPort(WINDOW_PORT_CHANNEL, { timeOrigin }, port);
      else if (conversionChannel && data?.channel === conversionChannel) {
        host.sendPort(conversionChannel, timeOrigin, port);
      }
    });
  };
}

function appSettingsOf(kind: DocumentKind): object {
  const baseUrl = new URL("./", window.location.href).href;
  return { baseUrl, environment: "desktop", appName: kind === DocumentKind.DOC ? "document" : "spreadsheet", exps: [] };
}
