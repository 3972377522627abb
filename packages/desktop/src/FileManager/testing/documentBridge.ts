/*
 * Exports the bridge script for pages that edit `DOC` documents.
 */
import { DocumentKind } from "@zorvy/constants";
import { bridgeScript } from "@zorvy/desktop-ipc";

export default bridgeScript(DocumentKind.DOC);
