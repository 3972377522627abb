import type { AdapterOptions, ChannelAdapter } from "../peer/ChannelAdapter.ts";
import { PortPeer } from "../peer/PortPeer.ts";
import type { PageHost } from "./PageHost.ts";
import { PortIntake } from "./PortIntake.ts";
import { portConfirmation, WINDOW_PORT_CHANNEL } from "./windowPortChannel.ts";

/** The part of a window that the message channel uses. */
export interface PageWindow {
  readonly page: PageHost;
}

interface WindowPortBinding {
  peer: PortPeer;
  intake: PortIntake;
}

/** The request channels of all windows in the main process. */
export class WindowPorts {
  readonly #bindings = new Map<PageHost, WindowPortBinding>();

  /** Allows a window's renderer to connect while it shows this address. */
  configure(window: PageWindow, address: string): void {
    this.#bindingOf(window).intake.trustedAddress = address;
  }

  /** Returns an adapter for one endpoint table of a window. Requests wait until the renderer has connected. */
  makeAdapter(window: PageWindow, options?: AdapterOptions): ChannelAdapter {
    return this.#bindingOf(window).peer.createAdapter(options);
  }

  #bindingOf({ page }: PageWindow): WindowPortBinding {
    const known = this.#bindings.get(page);
    if (known) return known;
    const peer = new PortPeer(page.id, () => intake.release());
    const intake = new PortIntake(page, WINDOW_PORT_CHANNEL, {
      receive(port) {
        port.postMessage(portConfirmation);
        peer.attach(port);
      },
      invalidate: (reason) => peer.disconnect(reason),
    });
    intake.onDestroy(
      page.on("destroyed", () => {
        this.#bindings.delete(page);
        intake.destroy();
        peer.destroy();
      }),
    );
    const binding = { peer, intake };
    this.#bindings.set(page, binding);
    return binding;
  }
}
