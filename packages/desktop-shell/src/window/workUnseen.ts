import type { DevtoolsSession } from "../engine/DevtoolsConnection.ts";
import type { Size } from "./fitScreen.ts";

const FRAME_MS = 16;

/** Runs in the page: no screen asks an unseen page for frames, so a clock does. */
const animateByClock = `
  globalThis.requestAnimationFrame = (draw) => setTimeout(() => draw(performance.now()), ${FRAME_MS});
  globalThis.cancelAnimationFrame = clearTimeout;
`;

/** Lets a page that is never on the screen work as if it were there in this size. */
export async function workUnseen(session: DevtoolsSession, { width, height }: Size): Promise<void> {
  await Promise.all([
    session.ask("Page.enable"),
    session.ask("Emulation.setDeviceMetricsOverride", { width, height, deviceScaleFactor: 1, mobile: false }),
    session.ask("Page.addScriptToEvaluateOnNewDocument", { source: animateByClock }),
  ]);
}
