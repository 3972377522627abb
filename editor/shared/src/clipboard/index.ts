export { type ClipboardContent, putOnClipboard, readClipboard, writeClipboard } from "./systemClipboard.ts";
