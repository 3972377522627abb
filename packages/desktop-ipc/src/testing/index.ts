/** For tests of what stands on the ports. */
export { readRendererStateBootstrap } from "../bootstrap/rendererStateBootstrap.ts";
export type { ChannelEvent } from "../window/PageHost.ts";
