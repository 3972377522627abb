export type { ClipboardContent } from "./LastCopy.ts";
export { mayCopy } from "./mayCopy.ts";
export {
  type ClipboardUse,
  clipboardReader,
  onClipboardUse,
  putOnClipboard,
  writeClipboard,
} from "./systemClipboard.ts";
