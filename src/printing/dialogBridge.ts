import { bridgeScript } from "@zorvy/desktop-ipc";

/** Runs in the print dialog's window before its page. */
export default bridgeScript();
