import type { Edges } from "@zorvy/graphics";
import { assetManager, decodePicture, findDecodedPicture, placeholderPicture } from "@zorvy/graphics";
import { field, hasType, nodeField, reference } from "../../common/fields.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Relationship } from "../relationships/Relationship.ts";
import type { RootRelationships } from "../relationships/RootRelationships.ts";
import { AnchorDrawingNode } from "./AnchorDrawingNode.ts";
import { AssetEmbedded } from "./assets/AssetEmbedded.ts";
import { AssetRef } from "./assets/AssetRef.ts";
import { edgesType, InlineDrawingNode } from "./InlineDrawingNode.ts";

/** How a picture is repeated to fill its frame. Offsets are in pixels; scales and alignment are as in files. */
export interface PictureTile {
  readonly tx?: number;
  readonly ty?: number;
  readonly sx?: number;
  readonly sy?: number;
  readonly flip?: string;
  readonly algn?: string;
}

type Constructor<T> = abstract new (...args: any[]) => T;

/** Adds the members of a picture to a class of nodes: a frame, and the image in it. */
export function PictureMixin<Base extends Constructor<ModelNode>>(Parent: Base) {
  abstract class Picture extends Parent {
    /** The frame, which also determines whether the picture floats. */
    @nodeField(() => InlineDrawingNode) accessor drawing: InlineDrawingNode | undefined;
    /** The ids of the relationships with the image: embedded in the file, or linked. */
    @field @hasType("string") accessor embed: string | undefined;
    @field @hasType("string") accessor link: string | undefined;
    /** How the image was compressed. */
    @field @hasType("string") accessor cstate: string | undefined;
    /** How much is cropped on each side, as a fraction of the image. */
    @field @hasType(edgesType) accessor srcRect: Edges | undefined;
    /** The distances between the frame and the image, as fractions of the frame. */
    @field @hasType(edgesType) accessor stretchRect: Edges | undefined = {};
    @field
    @hasType({ tx: "number", ty: "number", sx: "number", sy: "number", flip: "string", algn: "string" })
    accessor tile: PictureTile | undefined;
    /** The clockwise rotation in 60,000ths of a degree. */
    @field @hasType("number") accessor rot: number | undefined;
    /** Whether the image is mirrored horizontally, and vertically. */
    @field @hasType("boolean") accessor flipH: boolean | undefined;
    @field @hasType("boolean") accessor flipV: boolean | undefined;

    @reference accessor #image: ImageBitmap | undefined;
    /** The bytes that `#image` has been or is being decoded from. */
    #source: Blob | undefined;
    #loading: Promise<void> | undefined;
    #requestedAsset: string | undefined;

    get isAnchor(): boolean {
      return AnchorDrawingNode.is(this.drawing);
    }

    get rel(): Relationship | undefined {
      const rels: RootRelationships | undefined =
        this instanceof ModelTreeNode ? this.currentRels : this.hasRoot ? this.root.rels : undefined;
      return rels?.get(this.embed);
    }
    /** The node with the bytes of the image. */
    get asset(): ModelNode | undefined {
      return this.rel?.content;
    }
    get assetId(): string | undefined {
      const { asset } = this;
      return AssetRef.is(asset) ? asset.id : undefined;
    }
    get source(): Blob | undefined {
      const { asset } = this;
      return AssetRef.is(asset) || AssetEmbedded.is(asset) ? asset.source : undefined;
    }

    /** Returns the bytes of the image after downloading them if necessary, or `undefined` if they aren't available. */
    async fetchSource(): Promise<Blob | undefined> {
      if (!this.source && this.assetId !== undefined) await assetManager.ensureDownload(this.assetId);
      return this.source;
    }

    /** The image to draw. Starts loading it if necessary, and is a grey placeholder until then. */
    get content(): ImageBitmap | undefined {
      // Loading is deferred, because nothing may change while the caller draws.
      const { source } = this;
      if (source ? source !== this.#source : this.assetId !== this.#requestedAsset) {
        queueMicrotask(() => void this.load());
      }
      // `source` becomes `undefined` if the file turns out to be unsafe, and the image must then disappear.
      return (source && (this.#image ?? findDecodedPicture(source))) ?? placeholderPicture();
    }

    /** Resolves when `content` is the image. If its bytes are missing, only starts their download. */
    async load(): Promise<void> {
      const { source, assetId } = this;
      if (source) {
        if (source !== this.#source) {
          this.#source = source;
          this.#loading = this.#decode(source);
        }
        return this.#loading;
      }
      if (assetId === undefined || assetId === this.#requestedAsset) return;
      this.#requestedAsset = assetId;
      assetManager.ensureDownload(assetId);
    }

    async #decode(source: Blob): Promise<void> {
      const image = await decodePicture(source);
      // The image may have been replaced during decoding.
      if (source === this.#source) this.#image = image;
    }
  }
  return Picture;
}
