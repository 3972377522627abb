import { bridgeScript } from "@zorvy/desktop-ipc";

/** The bridge script of a window without documents. */
export default bridgeScript();
