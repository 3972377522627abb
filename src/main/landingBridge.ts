import { bridgeScript } from "@zorvy/desktop-ipc";

/** Runs in the start window before the renderer's own script. */
export default bridgeScript();
