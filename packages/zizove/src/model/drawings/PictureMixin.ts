import type { Edges } from "@zorvy/graphics";
import { assetManager, decodePicture, findDecodedPicture, placeholderPicture } from "@zorvy/graphics";
import { field, holds, nodeField, reference } from "../../common/fields.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Relationship } from "../relationships/Relationship.ts";
import type { RootRelationships } from "../relationships/RootRelationships.ts";
import { AnchorDrawingNode } from "./AnchorDrawingNode.ts";
import { AssetEmbedded } from "./assets/AssetEmbedded.ts";
import { AssetRef } from "./assets/AssetRef.ts";
import { edgesType, InlineDrawingNode } from "./InlineDrawingNode.ts";

/** A picture that fills its frame again and again. Offsets are in pixels, scales and positions as files write them. */
export interface PictureTile {
  readonly tx?: number;
  readonly ty?: number;
  readonly sx?: number;
  readonly sy?: number;
  readonly flip?: string;
  readonly algn?: string;
}

type Constructor<T> = abstract new (...args: any[]) => T;

/** Makes pictures of a class of nodes: a frame, and the image in it. */
export function PictureMixin<Base extends Constructor<ModelNode>>(Parent: Base) {
  abstract class Picture extends Parent {
    /** The frame, which also says whether the picture floats. */
    @nodeField(() => InlineDrawingNode) accessor drawing: InlineDrawingNode | undefined;
    /** The relationships that lead to the image: one in the file, or one outside it. */
    @field @holds("string") accessor embed: string | undefined;
    @field @holds("string") accessor link: string | undefined;
    /** How the image was compressed. */
    @field @holds("string") accessor cstate: string | undefined;
    /** What is cut off at each side, as a share of the image. */
    @field @holds(edgesType) accessor srcRect: Edges | undefined;
    /** The distances between the frame and the image in it, as shares of the frame. */
    @field @holds(edgesType) accessor stretchRect: Edges | undefined = {};
    @field
    @holds({ tx: "number", ty: "number", sx: "number", sy: "number", flip: "string", algn: "string" })
    accessor tile: PictureTile | undefined;
    /** The rotation clockwise in 60,000ths of a degree. */
    @field @holds("number") accessor rot: number | undefined;
    /** Whether the image is mirrored from left to right, and from top to bottom. */
    @field @holds("boolean") accessor flipH: boolean | undefined;
    @field @holds("boolean") accessor flipV: boolean | undefined;

    @reference accessor #image: ImageBitmap | undefined;
    /** What `#image` is made of, or is going to be. */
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
    /** What holds the bytes of the image. */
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

    /** Returns the bytes once they are here; nothing when they can't be had. */
    async fetchSource(): Promise<Blob | undefined> {
      if (!this.source && this.assetId !== undefined) await assetManager.ensureDownload(this.assetId);
      return this.source;
    }

    /** The image to draw. Until it is loaded, which this starts, it is a grey one. */
    get content(): ImageBitmap | undefined {
      // Whoever draws is only reading; nothing may change before it is done.
      const { source } = this;
      if (source ? source !== this.#source : this.assetId !== this.#requestedAsset) {
        queueMicrotask(() => void this.load());
      }
      // A file that a check has found to be unsafe is no longer shown.
      return (source && (this.#image ?? findDecodedPicture(source))) ?? placeholderPicture();
    }

    /** Resolves when `content` is the image. If its bytes are missing, they are asked for instead. */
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
      // Another image may have taken its place meanwhile.
      if (source === this.#source) this.#image = image;
    }
  }
  return Picture;
}
