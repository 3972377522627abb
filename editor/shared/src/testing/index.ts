export { RemotePictureAcquirer } from "../pictures/RemotePictureAcquirer.ts";
export { explainPictureFailure } from "../pictures/readPictureFile.ts";
export { whenComponentsAreRendered } from "../rendering/lazyComponent.ts";
export { conflictingKeys, shortcutTable } from "./shortcutTable.ts";
