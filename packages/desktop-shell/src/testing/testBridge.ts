import { type BridgeHost, MessageChannelPort } from "@zorvy/desktop-ipc";

/** Forwards every port that the page posts to its window as { channel, message }. */
export default function testBridge(host: BridgeHost): void {
  host.expose("windowArguments", host.arguments);
  addEventListener("message", ({ data, ports }) => {
    if (ports.length === 1) host.sendPort(data.channel, data.message, new MessageChannelPort(ports[0]!));
  });
}
