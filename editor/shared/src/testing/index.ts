export { RemotePictureAcquirer } from "../pictures/RemotePictureAcquirer.ts";
export { explainPictureFailure } from "../pictures/readPictureFile.ts";
