/** Exports for tests of code that uses ports. */
export { readRendererStateBootstrap } from "../bootstrap/rendererStateBootstrap.ts";
export type { ChannelEvent } from "../window/PageHost.ts";
