export { type Frame, jsonLinesCodec } from "./jsonLinesCodec.ts";
export { loadEmbeddedAssetCollection } from "./loadEmbeddedAssetCollection.ts";
export { RawReader } from "./RawReader.ts";
export { type ReadOptions, readSdrfStream } from "./readSdrfStream.ts";
export { SdrfDecoder, type SdrfDecoderOptions } from "./SdrfDecoder.ts";
export { SdrfError } from "./SdrfError.ts";
export { SeqReader } from "./SeqReader.ts";
export {
  type IncrementalDefinition,
  type ShapeContext,
  type ShapeDefinition,
  ShapeRegistry,
} from "./ShapeRegistry.ts";
