import { bridgeScript } from "@zorvy/desktop-ipc";

/** The bridge of a window that opens no documents. */
export default bridgeScript();
