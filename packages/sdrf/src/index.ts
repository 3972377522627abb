export { type Frame, jsonLinesCodec } from "./frames/jsonLinesCodec.ts";
export { loadEmbeddedAssetCollection } from "./loadEmbeddedAssetCollection.ts";
export { type ReadOptions, readSdrfStream } from "./readSdrfStream.ts";
export { SdrfDecoder, type SdrfDecoderOptions } from "./SdrfDecoder.ts";
export { SdrfError } from "./SdrfError.ts";
export { RawReader } from "./values/RawReader.ts";
export { SeqReader } from "./values/SeqReader.ts";
export {
  type IncrementalDefinition,
  type ShapeContext,
  type ShapeDefinition,
  ShapeRegistry,
} from "./values/ShapeRegistry.ts";
