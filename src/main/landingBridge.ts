import { bridgeScript } from "@zorvy/desktop-ipc";

/** Runs in the start window before its page. */
export default bridgeScript();
