import { DocumentKind } from "@zorvy/constants";
import { bridgeScript } from "@zorvy/desktop-ipc";

/** Runs in the windows of workbooks before the renderer's own script. */
export default bridgeScript(DocumentKind.XLS);
