import { bridgeScript } from "@zorvy/desktop-ipc";

/** Runs in the print dialog's window before the renderer's own script. */
export default bridgeScript();
