export {
  type ClipboardContent,
  type ClipboardUse,
  onClipboardUse,
  putOnClipboard,
  readClipboard,
  writeClipboard,
} from "./systemClipboard.ts";
