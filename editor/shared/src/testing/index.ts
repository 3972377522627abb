export { RemotePictureAcquirer } from "../pictures/RemotePictureAcquirer.ts";
export { explainPictureFailure } from "../pictures/readPictureFile.ts";
export { whenComponentsAreShown } from "../rendering/lazyComponent.ts";
export { clashingKeys, keyTable } from "./keyTable.ts";
