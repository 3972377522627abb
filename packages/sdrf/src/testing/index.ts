export { streamOf, writeAssetCollection, writeLines, writeTokens } from "./writeSdrf.ts";
