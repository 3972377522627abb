import { pictureAddress } from "@zorvy/services-menu";

/** Compositions, areas of one colour, pictures, empty layers and shapes. */
const LAST_DRAWN_LAYER = 4;
const EMPTY_LAYER = 3;

/**
 * Reads an animation that comes from outside, without what would reach beyond its place: fonts and, since they need
 * them, texts; sounds; ids and class names; further files, other than pictures from safe servers.
 */
export function parseLottie(text: string, address: string): Record<string, unknown> {
  return JSON.parse(text, (key, value) => {
    switch (key) {
      case "fonts":
      case "chars":
      case "segments":
      case "ln":
      case "cl":
        return undefined;
      case "sc":
        return /^#[\da-f]{3,8}$/i.test(value) ? value : undefined;
      case "layers":
        // Others refer to a layer by its place, so it stays there.
        return value.map((layer: Layer) => (layer.ty <= LAST_DRAWN_LAYER ? layer : { ...layer, ty: EMPTY_LAYER }));
      case "assets":
        return value.filter((asset: Asset) => asset.layers || asset.p).map((asset: Asset) => safeAsset(asset, address));
      default:
        return value;
    }
  });
}

interface Layer {
  readonly ty: number;
}

interface Asset {
  readonly layers?: unknown;
  /** The address of a picture, and of its folder. */
  readonly p?: string;
  readonly u?: string;
  /** With 1, the address is used as it stands. */
  readonly e?: number;
  /** Its kind, if it is no picture. */
  readonly t?: unknown;
}

function safeAsset(asset: Asset, address: string): Asset {
  if (asset.layers) return asset;
  const picture = `${asset.u ?? ""}${asset.p}`;
  return { ...asset, t: undefined, e: 1, p: pictureAddress(URL.parse(picture, address)?.href) ?? "" };
}
