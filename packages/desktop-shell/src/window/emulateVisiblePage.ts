import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";
import type { Size } from "./fitToScreen.ts";

const FRAME_MS = 16;

/** Runs in the page: a hidden page gets no animation frames, so a timer replaces them. */
const animateByClock = `
  globalThis.requestAnimationFrame = (draw) => setTimeout(() => draw(performance.now()), ${FRAME_MS});
  globalThis.cancelAnimationFrame = clearTimeout;
`;

/** Makes a hidden page work as if it were visible in this size. */
export async function emulateVisiblePage(session: DevtoolsSession, { width, height }: Size): Promise<void> {
  await Promise.all([
    session.ask("Page.enable"),
    session.ask("Emulation.setDeviceMetricsOverride", { width, height, deviceScaleFactor: 1, mobile: false }),
    session.ask("Page.addScriptToEvaluateOnNewDocument", { source: animateByClock }),
  ]);
}
