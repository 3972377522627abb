export { RemotePictureAcquirer } from "../pictures/RemotePictureAcquirer.ts";
export { whenComponentsAreShown } from "../rendering/lazyComponent.ts";
