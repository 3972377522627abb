/** Inserting images from files, the web and the clipboard into documents and workbooks. */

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
  showPictureFailure,
} from "./readPictureFile.ts";
