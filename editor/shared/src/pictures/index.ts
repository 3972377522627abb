/** How images come from files, from the web and from the clipboard into a document or a workbook. */

export { imageExtensions } from "../assets/imageExtensions.ts";
export { acceptFiles } from "./acceptFiles.ts";
export { fetchPastedPicture } from "./fetchPastedPicture.ts";
export { openAddressDialog } from "./openAddressDialog.ts";
export { pickPictureFiles } from "./pickPictureFiles.ts";
export { remotePictureAcquirer } from "./RemotePictureAcquirer.ts";
export {
  type PictureFile,
  type PictureInsertion,
  readPictureFile,
  tellWhyNotInserted,
} from "./readPictureFile.ts";
