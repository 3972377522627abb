export { type ClipboardContent, readClipboard, writeClipboard } from "./systemClipboard.ts";
