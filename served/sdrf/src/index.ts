export { loadEmbeddedAssetCollection } from "./loadEmbeddedAssetCollection.ts";
