import { DocumentKind } from "@zorvy/constants";
import { bridgeScript } from "@zorvy/desktop-ipc";

/** Runs in the windows of workbooks before their page. */
export default bridgeScript(DocumentKind.XLS);
