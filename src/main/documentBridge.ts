import { DocumentKind } from "@zorvy/constants";
import { bridgeScript } from "@zorvy/desktop-ipc";

/** Runs in the windows of text documents before the renderer's own script. */
export default bridgeScript(DocumentKind.DOC);
