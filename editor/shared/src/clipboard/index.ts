export type { ClipboardContent } from "./LastCopy.ts";
export {
  type ClipboardUse,
  clipboardReader,
  onClipboardUse,
  putOnClipboard,
  writeClipboard,
} from "./systemClipboard.ts";
